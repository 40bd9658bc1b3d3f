/** 59.9 → "00:59", 3600 → "01:00:00". */
export function formatPlayerTime(seconds: unknown): string {
  // Absent, non-numeric and negative values count as 0, and fractions are cut off rather than
  // rounded.
  const whole = Math.max(0, Math.floor(Number(seconds) || 0));
  const two = (value: number) => String(value).padStart(2, "0");
  // 3725 seconds are 62 whole minutes: 62 % 60 gives "02", the rest "05", and the hour makes it
  // "01:02:05".
  const minutes = `${two(Math.floor(whole / 60) % 60)}:${two(whole % 60)}`;
  return whole < 3600 ? minutes : `${two(Math.floor(whole / 3600))}:${minutes}`;
}
