/**
 * Browsers play the first audio track of a video and can't change to another. The shell's player can: here a
 * copy of the file without the other audio tracks takes the place of the file.
 */
export interface TrackFile {
  tracks: { index: number; language: string; label: string; number: number }[];
  /** An address at which the video has this track as its first. */
  withTrack(index: number): Promise<string>;
}

interface Box {
  type: string;
  /** Where the box begins, and where its content does. */
  at: number;
  start: number;
  end: number;
}

interface AudioTrack {
  language: string;
  label: string;
  box: Box;
}

/** Enough for the description of a video that is made for streaming. */
const HEAD_BYTES = 512 * 1024;

const textAt = (data: DataView, start: number, end: number) =>
  new TextDecoder().decode(new Uint8Array(data.buffer, start, Math.max(0, end - start))).split("\0", 1)[0] ??
  "";

/** The boxes of an MP4 file between two places. */
function boxesOf(data: DataView, from: number, to: number): Box[] {
  const found: Box[] = [];
  for (let at = from; at + 16 <= to; ) {
    const short = data.getUint32(at);
    const size = short === 1 ? Number(data.getBigUint64(at + 8)) : short;
    if (size < 8) break;
    const type = textAt(data, at + 4, at + 8);
    found.push({ type, at, start: at + (short === 1 ? 16 : 8), end: Math.min(at + size, to) });
    at += size;
  }
  return found;
}

const inside = (data: DataView, box: Box | undefined, type: string): Box | undefined =>
  box && boxesOf(data, box.start, box.end).find((child) => child.type === type);

/** Three letters of five bits each. */
function languageOf(data: DataView, header: Box): string {
  const packed = data.getUint16(header.start + (data.getUint8(header.start) === 1 ? 32 : 20));
  return String.fromCharCode(...[10, 5, 0].map((shift) => ((packed >> shift) & 31) + 0x60));
}

function audioTracksOf(data: DataView): AudioTrack[] {
  const movie = boxesOf(data, 0, data.byteLength).find(({ type }) => type === "moov");
  if (!movie) return [];
  return boxesOf(data, movie.start, movie.end).flatMap((box) => {
    const media = box.type === "trak" ? inside(data, box, "mdia") : undefined;
    const handler = inside(data, media, "hdlr");
    const header = inside(data, media, "mdhd");
    if (!handler || !header || textAt(data, handler.start + 8, handler.start + 12) !== "soun") return [];
    return { box, language: languageOf(data, header), label: textAt(data, handler.start + 24, handler.end) };
  });
}

/** Files name one language for both varieties of Portuguese; the track's own name tells them apart. */
function languageTag({ language, label }: AudioTrack): string {
  if (language !== "por") return language;
  if (label.includes("Brasil")) return "pt-BR";
  return label.includes("Portugal") ? "pt-PT" : language;
}

/** Only a file's first track is marked as one to be heard. */
function enable(data: DataView, track: Box): void {
  const header = inside(data, track, "tkhd");
  if (header) data.setUint8(header.start + 3, data.getUint8(header.start + 3) | 1);
}

async function read(url: string, headers: Record<string, string> = {}): Promise<DataView> {
  const response = await fetch(url, { headers });
  if (!response.ok) throw Object.assign(new Error("Source error"), { status: response.status });
  return new DataView(await response.arrayBuffer());
}

/** Reads what a file says about its audio. Fails with the `status` of a refused link. */
export async function readTracks(url: string): Promise<TrackFile> {
  const tracks = audioTracksOf(await read(url, { Range: `bytes=0-${HEAD_BYTES - 1}` }));
  const described = (tracks.length ? tracks : [undefined]).map((track, index) => ({
    index,
    language: track ? languageTag(track) : "und",
    label: track && track.label !== "SoundHandler" ? track.label : "",
    number: index + 1,
  }));
  return {
    tracks: described,
    async withTrack(index) {
      if (index === 0) return url;
      const file = await read(url);
      const bytes = new Uint8Array(file.buffer);
      for (const [place, { box }] of audioTracksOf(file).entries()) {
        if (place === index) enable(file, box);
        // A player passes over free space.
        else bytes.set(new TextEncoder().encode("free"), box.at + 4);
      }
      return URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: "video/mp4" }));
    },
  };
}
