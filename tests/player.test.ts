/*
 * Drives the player in a real page, against a server that shares episodes made from one 40-second
 * clip. openTitle ends on the title's page; openEpisode goes on from there and waits until the
 * media moves. The tests then act by touch, keys or buttons and read the outcome through watch,
 * which looks at the video element and the visible texts. Times follow from the subtitles: row n
 * starts at (n - 1) * 4 seconds and lasts three. Server faults and held or imitated bridge answers
 * produce the late and failed cases.
 */
import type { Locator, Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import { shareEpisodes, watch } from "./support/episodes";
import { type App, type AppOptions, openApp } from "./support/open-app";

/**
 * The hook stands after the spread, because a before in options would otherwise replace it and no
 * episodes would be shared. It shares them first, so the caller's hook finds the catalog filled.
 * The language stands ahead of the spread and can be overridden.
 */
async function openTitle(options: AppOptions = {}): Promise<App> {
  const app = await openApp({
    language: "english",
    ...options,
    before: async (server, context) => {
      shareEpisodes(server);
      await options.before?.(server, context);
    },
  });
  await app.page.locator("#media-filtered-grid .media-card", { hasText: "Rua Sete" }).click();
  return app;
}

/**
 * Numbers count from 1 like the file names, while nth counts from 0: episode(page, 2) is nth(1)
 * and plays 2.mp4.
 */
const episode = (page: Page, number: number) => page.locator(".episode-open").nth(number - 1);
/**
 * Without exact, "Play" would also match "Playback speed", and a click on two matches fails.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const row = (page: Page, number: number) => page.locator(".player-transcript-row").nth(number - 1);

/** Waits until the media runs, past a time. */
async function playsPast(page: Page, seconds: number): Promise<void> {
  // Time and state come from the same look. A paused or ended video doesn't count, however far its
  // time is. This sets a lower bound only, so tests that must exclude a later place check that
  // themselves.
  const runsPast = async () => {
    const { time, plays } = await watch(page);
    return plays && time > seconds;
  };
  await expect.poll(runsPast, { timeout: 15_000 }).toBe(true);
}

/**
 * Returns with the media already running, so that a test can press keys or compare times without
 * racing the start.
 */
async function openEpisode(options: AppOptions = {}, number = 1): Promise<App> {
  const app = await openTitle(options);
  await episode(app.page, number).click();
  await playsPast(app.page, 0.2);
  return app;
}

// Runs the whole block twice. The flag goes to openApp as bridge, where false also adds bridge=off
// to the address.
describe.each([
  ["with the shell's player", true],
  ["in the page's own player", false],
])("%s", (_, bridge) => {
  test("an episode plays with both lines, follows touch and keys, and goes on after a reload", async () => {
    const { page, touch, back } = await openEpisode({ bridge });
    await expect
      .poll(() => watch(page))
      .toMatchObject({ sentence: "Bom dia.", translation: "第1句", message: "" });

    // Beside the words a sentence plays, on a word it doesn't.
    const box = await row(page, 4).boundingBox();
    // The phone is 390 wide, so x = 370 lies near the right edge, beside the words. Row 4 starts
    // at 12 seconds, which gives the clock 00:12 below.
    await touch.tap({ x: 370, y: (box?.y ?? 0) + 12 });
    await playsPast(page, 12.2);
    expect(await watch(page)).toMatchObject({ sentence: "Vamos pegar o trem!", clock: "00:12" });
    await touch.tap(row(page, 2).locator(".subtitle-word").first());
    const peek = page.locator(".player-word-peek");
    await expect.poll(() => peek.textContent()).toContain("Tudo");
    expect((await watch(page)).plays).toBe(false);
    // Back has to close only the word's peek: the player stays, and the playback that the word
    // stopped goes on.
    await back();
    await playsPast(page, 12.2);

    await row(page, 6).locator("button").first().press("Enter");
    await playsPast(page, 20.2);
    await page.locator(".player-page").press("Space");
    await expect.poll(async () => (await watch(page)).plays).toBe(false);
    // Row 6 starts at 20 seconds, and the checks fit a step of ten: from about 20.3 back to 10.3,
    // still paused.
    await page.keyboard.press("ArrowLeft");
    await expect.poll(async () => (await watch(page)).time).toBeLessThan(12);
    expect((await watch(page)).plays).toBe(false);
    await button(page, "Play").click();
    await playsPast(page, 10.5);

    await back();
    // The count of videos below is read once, so the title's page must be there first.
    await expect.poll(() => page.locator(".media-detail-meta").count()).toBe(1);
    expect(await page.locator("video").count()).toBe(0);
    await page.reload();
    await page.locator("#media-filtered-grid .media-card", { hasText: "Rua Sete" }).click();
    await episode(page, 1).click();
    await playsPast(page, 10.4);
    // The limit excludes a return to the furthest place reached, past 20 seconds; the place at
    // leaving, about 10.5, is the one that counts.
    expect((await watch(page)).time).toBeLessThan(16);
  });

  test("a sentence loops, a held finger doubles the speed, and the tap that ends it does nothing else", async () => {
    const { page, touch } = await openEpisode({ bridge });
    await row(page, 3).locator("button").first().click();
    await playsPast(page, 8.2);
    await button(page, "Loop sentence").click();
    const times: number[] = [];
    // Sixteen looks, 250 ms apart, cover at least four seconds. Sentence 3 runs from 8 to 11, so
    // its end must come up at least once; the bounds leave a little room on both sides for the
    // jump back.
    for (let look = 0; look < 16; look += 1) {
      await page.waitForTimeout(250);
      times.push((await watch(page)).time);
    }
    expect(Math.min(...times)).toBeGreaterThanOrEqual(7.9);
    expect(Math.max(...times)).toBeLessThan(11.3);

    const controls = () => page.locator("#player-native-controls").getAttribute("class");
    // The class is compared as text before and after, so a release that also counted as a tap on
    // the controls would show as a difference.
    const before = await controls();
    await touch.down({ x: 60, y: 110 });
    // The finger stays down while this polls, so the test needs no knowledge of how long a hold
    // must last.
    await expect.poll(async () => (await watch(page)).rate).toBe(2);
    await touch.up();
    await expect.poll(async () => (await watch(page)).rate).toBe(1);
    expect(await controls()).toBe(before);
  });

  test("the end leads to the next episode with the same rate, and the last one stays", async () => {
    // Starting with episode 2 makes one run show both cases: 3 is the next one and also the last.
    const { page } = await openEpisode({ bridge }, 2);
    await button(page, "Playback speed").click();
    await page.locator('[data-action="player-rate"][data-value="1.5"]').click();
    const toEnd = async () => {
      // Keys go to the focused element, and choosing a rate has moved the focus away from the
      // player.
      await page.locator(".player-page").focus();
      // With steps of ten seconds, four presses cover the 40 seconds of the clip from wherever it
      // stands.
      for (let skip = 0; skip < 4; skip += 1) {
        await page.keyboard.press("ArrowRight");
        await page.waitForTimeout(100);
      }
    };
    await toEnd();
    await expect.poll(async () => (await watch(page)).source, { timeout: 15_000 }).toBe("3.mp4");
    await playsPast(page, 0.3);
    expect((await watch(page)).rate).toBe(1.5);
    await toEnd();
    await expect.poll(async () => (await watch(page)).plays).toBe(false);
    // That nothing happens can't be polled for. The wait gives an unwanted change of episode time
    // to show.
    await page.waitForTimeout(500);
    expect((await watch(page)).source).toBe("3.mp4");
    await button(page, "Play").waitFor();
  });

  test("the browser's full screen lasts for the next episode", async () => {
    const { page, back } = await openEpisode({ bridge });
    // Reads the browser's full screen and the page's landscape layout as a pair, since one could
    // be lost without the other when the episode changes.
    const screen = () =>
      page.evaluate(() => [
        document.fullscreenElement !== null,
        document.querySelector(".player-page.landscape") !== null,
      ]);
    await button(page, "Landscape").click();
    await expect.poll(screen).toEqual([true, true]);
    // Leaves 0.2 seconds to play, so the end is reached by playback and the next episode starts
    // without a press that could itself affect the full screen.
    await page.locator("video").evaluate((video: HTMLVideoElement) => {
      video.currentTime = video.duration - 0.2;
    });
    await expect.poll(async () => (await watch(page)).source, { timeout: 15_000 }).toBe("2.mp4");
    await playsPast(page, 0.5);
    expect(await screen()).toEqual([true, true]);
    await back();
    await expect.poll(screen).toEqual([false, false]);
  });

  test("the sound changes to the other language and goes on where it was", async () => {
    const { page } = await openEpisode({ bridge });
    await row(page, 3).locator("button").first().click();
    await playsPast(page, 8.2);
    await button(page, "Switch audio").last().click();
    await page.getByRole("button", { name: "Portuguese · Track 1", pressed: true }).waitFor();
    await page.getByRole("button", { name: "English · Track 2" }).click();
    // Disabled tracks drop out of the list, so ["eng"] means that English is on and Portuguese is
    // off. The cast is needed because audioTracks exists in Chromium only with the feature
    // switched on in chromiumArguments.
    const heard = () =>
      page.evaluate(() => {
        const video = document.querySelector("video") as unknown as {
          audioTracks: ArrayLike<{ enabled: boolean; language: string }>;
        };
        return Array.from(video.audioTracks).flatMap(({ enabled, language }) => (enabled ? language : []));
      });
    await expect.poll(heard).toEqual(["eng"]);
    await playsPast(page, 8.8);
    // Row 3 was playing from 8 seconds, so the new track has to join near there instead of
    // somewhere later.
    expect((await watch(page)).time).toBeLessThan(14);
  });

  test("a refused link is renewed unseen, and a dead server ends in a message and a retry that works", async () => {
    const { page, server } = await openTitle({ bridge });
    server.faults.fail("GET files/videos/1.mp4", 403, "expired", bridge ? 2 : 1);
    await episode(page, 1).click();
    await playsPast(page, 0.3);

    // This is the function below the block, not the one openApp returns, which this test doesn't
    // take.
    await back(page);
    server.faults.fail("GET files/videos/2.mp4", 403);
    await episode(page, 2).click();
    await button(page, "Try again").waitFor({ timeout: 20_000 });
    // The retry button must come with a final message, not with the one shown while still
    // connecting.
    expect((await watch(page)).message).not.toContain("Connecting");
    server.faults.clear();
    await button(page, "Try again").click();
    await playsPast(page, 0.3);
    // Running media isn't enough: the subtitles have to be back after the retry too.
    await expect.poll(async () => (await watch(page)).sentence).not.toBe("");
  });
});

/**
 * Test bodies run after the module has loaded, so the tests above can use this constant. Where a
 * test takes back from its app, that one hides this.
 */
const back = (page: Page) =>
  page.evaluate(() =>
    (window as unknown as { VeltranaNative: { systemBack(): boolean } }).VeltranaNative.systemBack(),
  );

test("when the next episode can't start, the last picture of this one has its buttons", async () => {
  const { page, server } = await openEpisode();
  const controls = page.locator(".player-page.player-controls-visible");
  // The controls must have gone first; otherwise their presence after the failure could be left
  // over from the opening.
  await expect.poll(() => controls.count()).toBe(0);
  server.faults.cut("GET api/native/resources/*/playback-access");
  await page.locator("video").evaluate((video: HTMLVideoElement) => {
    video.currentTime = video.duration - 0.2;
  });
  await expect.poll(() => page.locator("#toast.show").textContent()).toBe("Network request failed");
  await expect.poll(() => controls.count()).toBe(1);
  await button(page, "Play").click();
  // At the end the time is about 40, but an ended video doesn't count as playing, so this passes
  // only once the media runs again.
  await playsPast(page, 0.2);
});

test("an end that comes before the shell's first report leaves a button that plays", async () => {
  // With the progress reports held, the page learns of the end without having heard of a position.
  // Episode 3 is the last, so no next start can cover up a missing button.
  const { page } = await openEpisode({ bridge: { held: ["nativePlayerProgress"] } }, 3);
  await page.locator("video").evaluate((video: HTMLVideoElement) => {
    video.currentTime = video.duration - 0.2;
  });
  await button(page, "Play").waitFor();
});

test("a double tap opens or closes one page, and presses nothing on what is then in its place", async () => {
  const { page, touch } = await openEpisode();
  const twice = async (target: Locator) => {
    // Measured once, before the first tap. The second tap lands on the same point even when
    // another page is there by then, which is the case under test.
    const box = await target.boundingBox();
    const at = { x: (box?.x ?? 0) + 20, y: (box?.y ?? 0) + 20 };
    await touch.tap(at);
    await touch.tap(at);
    await page.waitForTimeout(400);
  };
  // Gives the second class of each open modal, in document order, as the name of its page.
  const pageNames = () =>
    page.locator(".modal").evaluateAll((pages) => pages.map(({ classList }) => classList[1]));
  await twice(page.locator('[data-action="close-player-page"]'));
  expect(await pageNames()).toEqual(["media-page"]);
});

test("of two quick starts the second plays, a closed page starts nothing, a failed start changes nothing", async () => {
  const { page, server } = await openTitle();
  const access = "GET api/native/resources/*/playback-access";
  // The delay keeps the first start waiting for its access while the second episode is pressed.
  server.faults.delay(access, 600);
  await episode(page, 1).click();
  await episode(page, 2).click();
  await playsPast(page, 0.2);
  expect((await watch(page)).source).toBe("2.mp4");
  // Counts what reached the shell. One call after two presses means the first access answer was
  // dropped, not started and then replaced.
  const starts = () =>
    page.evaluate(() => window.__bridge?.calls.filter(({ name }) => name === "startNativeVideo").length);
  expect(await starts()).toBe(1);

  await back(page);
  await episode(page, 1).click();
  // No player is open yet, so this Back leaves the title's page, which is why the card is clicked
  // again further down.
  await back(page);
  // Longer than the delay of 600 ms, so a late answer has arrived by the time of the checks.
  await page.waitForTimeout(1000);
  expect(await page.locator(".player-page").count()).toBe(0);
  expect(await starts()).toBe(1);

  server.faults.clear();
  await page.locator("#media-filtered-grid .media-card", { hasText: "Rua Sete" }).click();
  await episode(page, 1).click();
  await playsPast(page, 0.2);
  server.faults.fail(access, 500, "Closed for today");
  await button(page, "Episodes").click();
  await page.locator('[data-action="player-episode-picker-select"]').nth(1).click();
  await expect.poll(() => page.locator("#toast").innerText()).toBe("Closed for today");
  // The refused choice must leave the running episode alone, neither stopped nor replaced.
  expect(await watch(page)).toMatchObject({ source: "1.mp4", plays: true });
});

test("a player that can't load says so, opens with the next press, and not after the learner has left", async () => {
  const code = "**/assets/player-*.js";
  const { page, context } = await openTitle({
    before: (_, learner) => learner.route(code, (request) => request.abort()),
  });
  await episode(page, 1).click();
  await expect.poll(() => page.locator("#toast").innerText()).toContain("did not load");

  let release = () => {};
  // The executor runs at once, so release is the promise's own resolve before the route can wait
  // for it. The empty function only gives the variable a value until then.
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  // The aborting route has to go before the holding one is set, as both use the same pattern.
  await context.unroute(code);
  await context.route(code, (request) => held.then(() => request.continue()));
  await episode(page, 1).click();
  await back(page);
  await page.locator("#media-filtered-grid .media-card", { hasText: "Rua Sete" }).click();
  // The code arrives after the learner has left and opened the title again. The earlier press must
  // not open a player now.
  release();
  await page.waitForTimeout(500);
  expect(await page.locator(".player-page").count()).toBe(0);
  await episode(page, 2).click();
  await playsPast(page, 0.2);
  expect((await watch(page)).source).toBe("2.mp4");
});

test("the last chosen episode plays, while the former one goes on until then", async () => {
  const { page, server } = await openEpisode();
  // Keeps both choices waiting long enough to look at the picker and the running episode in
  // between.
  server.faults.delay("GET api/native/resources/*/playback-access", 700);
  await button(page, "Episodes").click();
  const choices = page.locator('[data-action="player-episode-picker-select"]');
  await choices.nth(1).click();
  await choices.nth(2).click();
  // One step forward and one back must leave the focus inside the picker, which is still open
  // while the start is pending.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Shift+Tab");
  expect(
    await page.evaluate(() => document.activeElement?.closest(".player-episode-picker-panel") !== null),
  ).toBe(true);
  expect(await watch(page)).toMatchObject({ source: "1.mp4", plays: true });
  await expect.poll(async () => (await watch(page)).source).toBe("3.mp4");
  // Longer than the delay, so a late answer for episode 2 would have replaced episode 3 by now.
  await page.waitForTimeout(800);
  expect((await watch(page)).source).toBe("3.mp4");
  expect(await page.locator(".player-episode-picker-panel").count()).toBe(0);
});

test("a link that ends in mid-play keeps the place, the pause, the sound and the track", async () => {
  const { page } = await openEpisode();
  // Speaks to the page as the shell would. The media isn't broken, so whatever changes afterwards
  // is the page's reaction to the report.
  const fail = () =>
    page.evaluate(() => window.__bridge?.answer("nativePlayerError", "Source error", 2004, 403));
  await button(page, "Switch audio").first().click();
  await page.getByRole("button", { name: "English · Track 2" }).click();
  await button(page, "Mute").click();
  await row(page, 5).locator("button").first().click();
  await playsPast(page, 16.2);
  await fail();
  // The first start was the opening, the second is the renewal. Without this wait, the old media,
  // still running past 16 seconds, would satisfy the next check.
  await expect
    .poll(() =>
      page.evaluate(() => window.__bridge?.calls.filter(({ name }) => name === "startNativeVideo").length),
    )
    .toBe(2);
  await playsPast(page, 16.2);
  expect(await watch(page)).toMatchObject({ muted: true, sentence: "Até amanhã." });
  await page.locator(".player-page").press("Space");
  await fail();
  // A renewal that forgot the pause would start playing within this time.
  await page.waitForTimeout(3500);
  const { time, plays, message } = await watch(page);
  expect(plays).toBe(false);
  expect(time).toBeGreaterThan(16);
  expect(message).toBe("");
  await button(page, "Switch audio").last().click();
  await page.getByRole("button", { name: "English · Track 2", pressed: true }).waitFor();
});

test("the screen turns when shell and viewport agree, in either order, and the picture follows once", async () => {
  // The shell's answer is held, and turnScreen does nothing, so the test decides when each side
  // turns: the viewport by setViewportSize, the shell by release.
  const { page, back } = await openEpisode({
    bridge: { held: ["nativeOrientationChanged"] },
    before: (_server, context) => context.exposeFunction("turnScreen", () => undefined),
  });
  // Pairs the last frame sent to the shell with the stage as it is laid out now. Equal values mean
  // that the picture lies exactly on its place.
  const frames = () =>
    page.evaluate(() => {
      const calls = window.__bridge?.calls.filter(({ name }) => name === "updateNativeVideoFrame") ?? [];
      const { left, top, width, height } = (
        document.querySelector(".native-video-stage") as Element
      ).getBoundingClientRect();
      return {
        count: calls.length,
        last: calls.at(-1)?.values,
        stage: [left, top, width, height, innerWidth],
      };
    });
  const isLandscape = () => page.locator(".player-page.landscape").count();
  const settle = () => page.waitForTimeout(300);
  await settle();
  const before = (await frames()).count;

  await button(page, "Landscape").click();
  await page.setViewportSize({ width: 844, height: 390 });
  await settle();
  // Only the viewport has turned so far. The layout must wait, and no frame may be sent for a
  // state that won't last.
  expect([await isLandscape(), (await frames()).count]).toEqual([0, before]);
  await page.evaluate(() => window.__bridge?.release());
  await expect.poll(isLandscape).toBe(1);
  await settle();
  let seen = await frames();
  // Exactly one more frame: the turn must not pass through a wrong place first.
  expect(seen.count).toBe(before + 1);
  expect(seen.last).toEqual(seen.stage);

  await back();
  await settle();
  // Now the viewport is the late side, so the page stays in landscape until the size changes
  // below.
  expect(await isLandscape()).toBe(1);
  await page.setViewportSize({ width: 390, height: 844 });
  await expect.poll(isLandscape).toBe(0);
  await settle();
  seen = await frames();
  expect(seen.last).toEqual(seen.stage);
  expect(await page.locator(".player-page").count()).toBe(1);
  await back();
  await expect.poll(() => page.locator(".player-page").count()).toBe(0);
});

test("a shell that never turns the screen doesn't hold the learner in landscape", async () => {
  // The viewport is wide from the start and is never resized, so after Back it goes on
  // contradicting the upright position.
  const { page, back } = await openEpisode({
    size: { width: 844, height: 390 },
    before: (_server, context) => context.exposeFunction("turnScreen", () => undefined),
  });
  await button(page, "Landscape").click();
  await expect.poll(() => page.locator(".player-page.landscape").count()).toBe(1);
  await back();
  // The page gets this long to stop waiting for the turn. After that, the second Back must close
  // the player.
  await page.waitForTimeout(4500);
  await back();
  expect(await page.locator(".player-page").count()).toBe(0);
});

test("the seek bar follows the finger, and lets go where the drag began", async () => {
  const { page, touch } = await openEpisode();
  // Paused, the media stands still, so a change of time can come only from the bar.
  await page.locator(".player-page").press("Space");
  const bar = page.locator("#player-seek");
  const { x, y, width } = (await bar.boundingBox()) ?? { x: 0, y: 0, width: 0 };
  // Keeps 7 pixels off both ends. A bar at x = 20 with a width of 300 gives 27 for share 0, 170
  // for 0.5 and 313 for 1.
  const at = (share: number) => ({ x: x + 7 + share * (width - 14), y: y + 14 });
  await touch.tap(at(0));
  await expect.poll(async () => (await watch(page)).time).toBe(0);

  await touch.down(at(0));
  await touch.move(at(0.2));
  await touch.move(at(0.5));
  // Half of 40 seconds. The clock shows the finger's place while the media stays at 0 until the
  // finger lifts.
  await expect.poll(async () => (await watch(page)).clock).toBe("00:20");
  expect((await watch(page)).time).toBe(0);
  await touch.move(at(0));
  // The bar must have taken the last move before the finger lifts, or the release could seek to an
  // earlier place.
  await expect.poll(() => bar.inputValue()).toBe("0");
  await touch.up();
  await page.keyboard.press("Space");
  await playsPast(page, 1.2);
  // The clock has to follow the media again, not keep the value of the drag.
  expect((await watch(page)).clock).toBe("00:01");
});

test("a held sentence opens its menu, and the finger that lifts presses nothing", async () => {
  const { page, touch } = await openEpisode();
  const word = await row(page, 4).locator(".subtitle-word").first().boundingBox();
  const place = { x: (word?.x ?? 0) + 8, y: (word?.y ?? 0) + 8 };
  await touch.down(place);
  await page.waitForTimeout(900);
  await touch.up();
  const menu = page.getByRole("menu", { name: "Sentence actions" });
  expect(await menu.getByRole("menuitem").allInnerTexts()).toEqual(["Play from here", "Copy sentence"]);
  // Row 4 starts at 12 seconds, so a time below 8 shows that lifting the finger didn't count as a
  // tap on the sentence.
  expect((await watch(page)).time).toBeLessThan(8);
  await menu.getByRole("menuitem", { name: "Play from here" }).click();
  await playsPast(page, 12.1);
  expect(await menu.count()).toBe(0);
});

test("an episode resumed from the history leads back to it, also after another one was chosen", async () => {
  const { page, back } = await openEpisode({ account: "learner" });
  await row(page, 6).locator("button").first().click();
  await playsPast(page, 21);
  await back();
  await page.locator('[data-tab="profile"]').click();
  await page.locator('[data-action="show-history"]').first().click();
  await page.locator(".history-card", { hasText: "Rua Sete" }).click();
  await playsPast(page, 21);
  await button(page, "Episodes").click();
  await page.locator('[data-action="player-episode-picker-select"]').nth(2).click();
  await expect.poll(async () => (await watch(page)).source).toBe("3.mp4");
  await playsPast(page, 0.3);
  // A single Back has to reach the history, although the episode playing now isn't the one opened
  // from there.
  await back();
  await expect.poll(() => page.locator(".history-card").count()).toBe(1);
});

test("a full store never keeps the player open", async () => {
  const { page, back } = await openEpisode();
  // Replaced on the prototype, so writes to local and session storage both fail from here on.
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException("full", "QuotaExceededError");
    };
  });
  // Lets the player run on with the full store before it is closed.
  await page.waitForTimeout(400);
  await back();
  expect(await page.locator(".player-page, video").count()).toBe(0);
});
