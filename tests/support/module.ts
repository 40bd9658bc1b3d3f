import { build } from "vite";

/**
 * Some of the app's own modules as one script, for tests that call them in a real page: what a file exports
 * stands in `window.underTest`.
 */
export async function bundleModule(file: string): Promise<string> {
  const output = await build({
    configFile: false,
    logLevel: "warn",
    build: { write: false, target: "es2022", lib: { entry: file, formats: ["iife"], name: "underTest" } },
  });
  const [result] = [output].flat();
  const chunk = result && "output" in result ? result.output[0] : undefined;
  if (!chunk) throw new Error(`${file} could not be bundled`);
  return chunk.code;
}
