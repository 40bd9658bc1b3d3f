import type { Operations } from "./shell";

const DEVICE_KEY = "bridge.deviceID";

/** What the shell does with the device around the page: its ID, other apps, the clipboard and the voice. */
export function device(): Operations {
  return {
    deviceId() {
      const id = localStorage.getItem(DEVICE_KEY) ?? `browser-${crypto.randomUUID()}`;
      localStorage.setItem(DEVICE_KEY, id);
      return id;
    },
    openExternal(url) {
      window.open(url, "_blank", "noopener");
    },
    copyText(text) {
      navigator.clipboard.writeText(text);
    },
    speak(text, locale) {
      const speech = new SpeechSynthesisUtterance(text);
      speech.lang = locale;
      speechSynthesis.cancel();
      speechSynthesis.speak(speech);
    },
    stopSpeech: () => speechSynthesis.cancel(),
  };
}
