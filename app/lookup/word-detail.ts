import { api } from "../shell/api";
import { loadLocalJSON } from "../shell/assets";
import { tr } from "../shell/i18n";
import { wordDetailPort } from "../words/ports";
import { words } from "../words/state";
import { vocabularyIndexFingerprint, type WordDetail, type WordIndexEntry } from "../words/word-records";
import { lookup } from "./state";

export interface LoadWordDetailOptions {
  /** The server must answer: neither the app's own copy nor an empty entry will do. */
  requireNetwork?: boolean;
  /** Whether the result is still wanted; otherwise nothing is kept or returned. */
  isCurrent?: () => boolean;
}

async function readBundledDetail(entry: WordIndexEntry): Promise<WordDetail | undefined> {
  const file = await loadLocalJSON<{ items?: Record<string, WordDetail> }>(
    `word-details/${encodeURIComponent(entry.shard)}.json`,
  );
  return file.items?.[entry.id];
}

/**
 * The full entry of one of the app's own words. The server is asked first, so that nobody sees what a reviewer
 * has corrected; the copy that ships with the app answers offline. Nothing when that copy lacks the word.
 */
export async function loadWordDetail(
  entry: WordIndexEntry,
  { requireNetwork = false, isCurrent = () => true }: LoadWordDetailOptions = {},
): Promise<WordDetail | undefined> {
  const request = wordDetailPort.requested(entry);
  let isFresh = true;
  const detail = await api<WordDetail | undefined>(`api/native/words/${encodeURIComponent(entry.id)}`).catch(
    (error: unknown) => {
      if (requireNetwork || entry.shard === "cloud") throw error;
      isFresh = false;
      return readBundledDetail(entry);
    },
  );
  if (requireNetwork && !detail?.item)
    throw new Error(
      tr(
        "词条刷新失败，已保留现有内容",
        "Word refresh failed. Existing content was kept.",
        "A atualização da palavra falhou. O conteúdo existente foi mantido.",
      ),
    );
  if (!detail || !isCurrent()) return undefined;
  const current = words.wordMap.get(entry.id);
  const isOutdated = current && vocabularyIndexFingerprint(current) !== vocabularyIndexFingerprint(entry);
  if (isOutdated || (detail.item && detail.item.word !== entry.word))
    throw new Error(
      tr(
        "词条已更新，请刷新词库后重试。",
        "This word changed. Refresh the dictionary and try again.",
        "Esta palavra mudou. Atualize o dicionário e tente novamente.",
      ),
    );
  lookup.wordDetails.set(entry.id, detail);
  wordDetailPort.loaded(entry, detail, isFresh ? request : undefined);
  return detail;
}
