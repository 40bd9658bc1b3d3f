/*
 * Runs the word index against a stubbed network, with a new set of modules for each page so that
 * no vocabulary leaks from one test to the next. `openPage` leaves the request for the server's
 * words open until the test calls `answer`, which lets edits, newer loads or a sign-in happen in
 * between. Results are read from the published `words` state, the list of requested URLs and the
 * recorded toasts.
 */
import { afterEach, expect, it, vi } from "vitest";

const word = (id: string, text = id, more = {}) => ({
  id,
  word: text,
  letter: "",
  tags: [],
  levels: [],
  shard: "00",
  ...more,
});

/** A page of its own, with the answers to its two requests in the test's hand. */
async function openPage(file: unknown) {
  // Makes the imports below evaluate the modules anew. The stubs are in place before those
  // imports, so code that runs on loading meets them too.
  vi.resetModules();
  const requests: string[] = [];
  const toasts: string[] = [];
  // Holds the resolver of the latest word request; a further request replaces it. Before the first
  // one it does nothing, so an answer given too early is lost.
  let answer: (items: object[] | undefined) => void = () => {};
  const waiting = () =>
    new Promise<Response>((resolve, reject) => {
      // Without items the promise rejects with a `TypeError`, as `fetch` does on a network
      // failure.
      answer = (items) =>
        items ? resolve(Response.json({ items })) : reject(new TypeError("Failed to fetch"));
    });
  vi.stubGlobal("fetch", async (url: string) => {
    requests.push(url);
    if (url.includes("api/native/words")) return waiting();
    return file ? Response.json(file) : new Response("", { status: 404 });
  });
  const toast = {
    classList: { add() {}, remove() {} },
    set textContent(text: string) {
      toasts.push(text);
    },
  };
  vi.stubGlobal("document", { querySelector: (selector: string) => (selector === "#toast" ? toast : null) });
  const index = await import("./word-index");
  const { words } = await import("./state");
  const { replaceSession } = await import("../shell/account-context");
  const shown = () => words.words.map((entry) => entry.word).join(" ");
  return {
    ...index,
    words,
    requests,
    toasts,
    shown,
    replaceSession,
    // Wrapped so that the variable is read at each call; passing `answer` itself would hand out
    // the empty starting function.
    answer: (items?: object[]) => answer(items),
  };
}

/**
 * Gives pending promise steps time to reach the word request before it is answered. It needs the
 * real clock and would hang under fake timers.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("shows the app's own words at once and keeps edits made before the server answers", async () => {
  const page = await openPage({
    items: [word("1", "ônibus"), word("2", "casa"), word("3", "bar"), word("4", "zebra")],
  });
  const load = page.loadWords();
  expect(page.loadWords()).toBe(load);
  await page.wordsPublished();
  // Portuguese collation puts "ônibus" before "zebra"; comparing character codes would put it
  // last.
  expect(page.shown()).toBe("bar casa ônibus zebra");

  // One word is deleted and one edited while the list is on its way.
  const edited = word("1", "autocarro");
  page.publishWordIndex([edited, ...page.words.words.filter((entry) => !["1", "3"].includes(entry.id))]);
  expect(page.words.wordExactFormMap.has("bar")).toBe(false);
  // The server adds 5, renames 2, deletes 4 and names an unknown 9. It doesn't mention 1 or 3, so
  // the local edit and deletion must survive the merge.
  page.answer([
    word("5", "alho"),
    { id: "4", deleted: true },
    { id: "9", deleted: true },
    word("2", "casarão"),
  ]);
  await load;
  expect(page.shown()).toBe("alho autocarro casarão");
  expect(page.words.loadingWords).toBe(false);
  expect(page.toasts).toEqual([]);
});

it("finds forms only of Portuguese words, the first of the list before the others", async () => {
  const page = await openPage(undefined);
  page.publishWordIndex([
    word("1", "pôr"),
    word("2", "por"),
    word("3", "run", { languageTag: "en" }),
    word("4", "bué", { languageTag: "pt-AO" }),
    word("5", "casa", { deleted: true }),
    word("6", "autocarro", { languageTag: "pt-pt" }),
  ]);
  expect([...page.words.wordExactFormMap.keys()].sort()).toEqual(["autocarro", "por", "pôr"]);
  // Both "pôr" and "por" have the accentless key "por". Entry 2 is expected although it was passed
  // second: it sorts before "pôr", and `createWordForms` keeps the first entry for a key.
  expect(page.words.wordFormMap.get("por")?.id).toBe("2");
  expect(page.words.wordMap.size).toBe(6);
});

it("keeps what it has when the server can't be reached", async () => {
  const page = await openPage({ items: [word("1", "casa")] });
  const first = page.loadWords();
  await settled();
  page.answer([word("2", "bar")]);
  await first;
  const refresh = page.loadWords(true);
  await settled();
  page.answer(undefined);
  await refresh;
  // The same failure as before, but `requireNetwork` passes it on to the caller. Neither case may
  // touch the words already shown.
  const demanded = page.loadWords(true, { requireNetwork: true });
  await settled();
  page.answer(undefined);
  await expect(demanded).rejects.toThrow("Failed to fetch");
  expect(page.shown()).toBe("bar casa");
});

it("a newer load with other options outdates the older one", async () => {
  const page = await openPage({ items: [word("1", "casa")] });
  const older = page.loadWords();
  await settled();
  // This load brings its server answer along, so the `answer` call below goes to the older
  // request, whose "rua" must not appear.
  const newer = page.loadWords(true, { cloudResponse: { items: [word("2", "bar")] } });
  await newer;
  page.answer([word("3", "rua")]);
  await older;
  expect(page.shown()).toBe("bar casa");
});

it("loads on after a sign-in cut the first load short", async () => {
  const page = await openPage({ items: [word("1", "casa")] });
  const load = page.loadWords();
  await settled();
  // The session changes while the request is open, so its answer is dropped. The second `answer`
  // serves the request that follows without another call from the test.
  page.replaceSession(undefined);
  page.answer([word("2", "bar")]);
  await load;
  expect(page.shown()).toBe("casa");
  await settled();
  page.answer([word("2", "bar")]);
  await settled();
  expect(page.shown()).toBe("bar casa");
});

it("a screen without its words doesn't ask for them without end", async () => {
  vi.useFakeTimers();
  const page = await openPage(undefined);
  page.requestWords();
  await vi.advanceTimersByTimeAsync(0);
  expect([page.requests.length, page.toasts.length, page.words.loadingWords]).toEqual([1, 1, false]);
  page.requestWords();
  // Four seconds after the failure a repeated call is still held back; one second later the next
  // call goes out.
  await vi.advanceTimersByTimeAsync(4000);
  expect(page.requests.length).toBe(1);
  await vi.advanceTimersByTimeAsync(1000);
  page.requestWords();
  await vi.advanceTimersByTimeAsync(0);
  expect(page.requests.length).toBe(2);
  // A tap still tries at once.
  await page.loadWords();
  expect(page.requests.length).toBe(3);
});
