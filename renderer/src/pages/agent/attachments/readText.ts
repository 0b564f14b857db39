import { i18n } from '#page/config/i18n.ts';
import { MAX_TEXT_CHARS } from './attachment.ts';

/** What spreadsheets write without naming it, by the language of the interface; in the others it is the western one. */
const ENCODINGS: Record<string, string> = {
  zh: 'gb18030',
  'zh-TW': 'big5',
  ja: 'shift_jis',
  ko: 'euc-kr',
  th: 'windows-874',
  vi: 'windows-1258',
};

const BEGINNINGS: [encoding: string, ...bytes: number[]][] = [
  ['utf-16le', 0xff, 0xfe],
  ['utf-16be', 0xfe, 0xff],
];

/** The text of a file that names no encoding. `isCut`: its last character may be half. */
function decodeText(content: Uint8Array, isCut: boolean): string {
  const [marked] = BEGINNINGS.find(([, ...bytes]) => bytes.every((byte, index) => content[index] === byte)) ?? [];
  if (marked) return new TextDecoder(marked).decode(content);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(content, { stream: isCut });
  } catch {
    return new TextDecoder(ENCODINGS[i18n.language] ?? 'windows-1252').decode(content);
  }
}

export async function readText(file: File): Promise<string> {
  // A character takes at most four bytes. Of a log of gigabytes the rest needn't be read.
  const content = await file.slice(0, 4 * (MAX_TEXT_CHARS + 1)).arrayBuffer();
  return decodeText(new Uint8Array(content), content.byteLength < file.size);
}
