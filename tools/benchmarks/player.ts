/*
 * Measures the player's side of subtitles in two parts. The app's WebVTT parser and the
 * media-captions library first read the same generated file in this process. Then a real player
 * page is opened with a long transcript and fed progress reports by script, to see what one report
 * costs and how much memory, how many nodes and how many listeners remain.
 */
import { parseText } from "media-captions";
import { parseVtt } from "../../app/player/webvtt";
import { type Benchmark, kilobytes, median, milliseconds } from "./benchmark";

const phrases = [
  ["Com licença, essa mala é minha.", "不好意思，那个行李箱是我的。"],
  ["Eu também vou pegar esse trem", "我也要坐这趟火车"],
  ["porque o outro já foi embora.", "因为另一趟已经走了。"],
  ["<i>Tudo bem</i> &amp; até amanhã!", "没问题，明天见！"],
];

function subtitleFile(cues: number): string {
  // Cuts the time of day out of an ISO date: 3724 seconds become "01:02:04.000". This holds below
  // 24 hours, and 5,000 cues end before 10,000 seconds.
  const stamp = (seconds: number) => new Date(seconds * 1000).toISOString().slice(11, 23);
  const blocks = Array.from({ length: cues }, (_, index) => {
    const [learning, chinese] = phrases[index % phrases.length] ?? [];
    // A cue starts every 2 seconds and lasts 1.8, so cues never overlap.
    return `${index + 1}\n${stamp(index * 2)} --> ${stamp(index * 2 + 1.8)}\n${learning}\n${chinese}\n`;
  });
  return `WEBVTT\n\n${blocks.join("\n")}`;
}

async function medianTime(work: () => unknown): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < 15; run += 1) {
    const start = performance.now();
    // Awaiting serves both parsers, whether they give a value or a promise.
    await work();
    times.push(performance.now() - start);
  }
  return median(times);
}

/** What long subtitle files cost, and what the page does with every report of the player. */
export const benchmark: Benchmark = async ({ server, browser }) => {
  const file = subtitleFile(5000);
  const own = await medianTime(() => parseVtt(file));
  const library = await medianTime(() => parseText(file));

  const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
  const page = await context.newPage();
  // Any subtitle file the page asks for is replaced by 2,000 cues. They span 4,000 seconds, the
  // same length that the reports below give.
  await page.route("**/*.vtt*", (route) =>
    route.fulfill({ body: subtitleFile(2000), contentType: "text/vtt" }),
  );
  await page.goto(`${server.origin}/`);
  await page.locator('#media-filtered-grid [data-action="open-media"]').first().click();
  await page.locator(".episode-open").first().click();
  await page.locator(".player-transcript-row").first().waitFor();
  // Stops playback, so that a running video doesn't mix its own reports with the scripted ones.
  await page.evaluate(() => window.AndroidBridge?.nativeVideoPause?.());

  const session = await context.newCDPSession(page);
  const memory = async () => {
    // Collecting garbage first leaves only what is still held, so the difference shows what stays
    // behind.
    await session.send("HeapProfiler.collectGarbage");
    const { metrics } = await session.send("Performance.getMetrics");
    const of = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN;
    return { heap: of("JSHeapUsedSize"), nodes: of("Nodes"), listeners: of("JSEventListeners") };
  };
  // Must come before the first call of memory, as the metrics are gathered only once this is on.
  await session.send("Performance.enable");
  /** Ten minutes of reports, four a second; the layout that each asks for is part of its price. */
  const play = () =>
    page.evaluate(() => {
      const { VeltranaNative: shell } = window as unknown as {
        VeltranaNative: {
          nativePlayerProgress(at: number, of: number, plays: boolean, source: string): void;
        };
      };
      const times: number[] = [];
      for (let at = 0; at < 600_000; at += 250) {
        const start = performance.now();
        shell.nativePlayerProgress(at, 4_000_000, true, "");
        document.body.getBoundingClientRect();
        times.push(performance.now() - start);
      }
      // Sorted, so that a share can be read off as an index: of the 2,400 times, 0.99 picks index
      // 2376.
      return times.sort((a, b) => a - b);
    });
  // An unmeasured first pass. What the page sets up once is then already in the memory reading
  // before the second, equal pass.
  await play();
  const before = await memory();
  const reports = await play();
  const after = await memory();
  await context.close();

  const at = (share: number) => milliseconds(reports[Math.floor(reports.length * share)] ?? Number.NaN);
  return [
    `5,000 cues parsed       ${milliseconds(own)}, by media-captions ${milliseconds(library)}`,
    `one progress report     ${at(0.5)}, slowest of a hundred ${at(0.99)}`,
    `left by ten minutes     ${kilobytes(after.heap - before.heap)}, ${after.nodes - before.nodes} nodes, ${after.listeners - before.listeners} listeners`,
  ];
};
