import { NATIVE } from "../shell/native";
import { readText, storeText } from "../shell/storage";
import { id } from "../shell/text";

export interface Device {
  id: string;
  kind: "tablet" | "phone";
  platform: "Android";
  appVersion: string;
}

const DEVICE_KEY = "veltrana.deviceID";
const APP_VERSION = "1.1.0 (85)";
const TABLET_WIDTH = 600;

const isDeviceID = (value: string): boolean => /^[A-Za-z0-9._:-]{16,200}$/.test(value);

function deviceID(): string {
  try {
    const native = String(NATIVE?.deviceId?.() ?? "");
    if (isDeviceID(native)) return native;
  } catch {
    // A shell that can't name the device leaves it to the page.
  }
  const stored = readText(DEVICE_KEY);
  if (isDeviceID(stored)) return stored;
  const drawn = `android-${id()}`;
  storeText(DEVICE_KEY, drawn);
  return drawn;
}

/** The device as the server knows it: an account has one session on each kind. */
export function currentDevice(): Device {
  const isTablet = Math.min(screen.width, screen.height) >= TABLET_WIDTH;
  return {
    id: deviceID(),
    kind: isTablet ? "tablet" : "phone",
    platform: "Android",
    appVersion: APP_VERSION,
  };
}
