import { i18n } from '#page/config/i18n.ts';
import { MAX_TEXT_CHARS } from './attachment.ts';

/** What spreadsheets write without naming it, by the language of the interface. */
const ENCODINGS: Record<string, string> = { ja: 'shift_jis', ko: 'euc-kr', 'zh-TW': 'big5', th: 'windows-874' };

const BEGINNINGS: [encoding: string, ...bytes: number[]][] = [
  ['utf-16le', 0xff, 0xfe],
  ['utf-16be', 0xfe, 0xff],
];

const strict = (encoding: string, content: Uint8Array, stream: boolean): string | undefined => {
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(content, { stream });
  } catch {
    return undefined;
  }
};

/** Accents that stand together in "Descrição", "Größe", "Créé" and "Määrä": the first of each pair. */
const BEFORE_ANOTHER = /ç(?=[ãõ])|ö(?=ß)|é(?=é)|ä(?=ä)/gi;

/** Other accents stand alone. Chinese characters take two bytes each, so that their number is even. */
function isWestern(text: string): boolean {
  const foreign = text.replace(BEFORE_ANOTHER, '').match(/[^\0-\x7f]+/g) ?? [];
  return foreign.filter(({ length }) => length % 2).length >= foreign.length / 2;
}

/** The text of a file that names no encoding. `isCut`: its last character may be half. */
function decodeText(content: Uint8Array, isCut: boolean): string {
  const [marked] = BEGINNINGS.find(([, ...bytes]) => bytes.every((byte, index) => content[index] === byte)) ?? [];
  if (marked) return new TextDecoder(marked).decode(content);
  const unicode = strict('utf-8', content, isCut);
  if (unicode !== undefined) return unicode;
  const own = ENCODINGS[i18n.language];
  const local = own && strict(own, content, isCut);
  if (local) return local;
  const western = new TextDecoder('windows-1252').decode(content);
  return isWestern(western) ? western : new TextDecoder('gb18030').decode(content);
}

export async function readText(file: File): Promise<string> {
  // A character takes at most four bytes. Of a log of gigabytes the rest needn't be read.
  const content = await file.slice(0, 4 * (MAX_TEXT_CHARS + 1)).arrayBuffer();
  return decodeText(new Uint8Array(content), content.byteLength < file.size);
}
