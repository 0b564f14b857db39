// Each reader is loaded when the first file of its kind comes.
import type { CellObject } from '@e965/xlsx';
import { MAX_TEXT_CHARS } from './attachment.ts';

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

const decodeXmlEntities = (text: string) =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex?: string, decimal?: string, name?: string) => {
    if (name) return ENTITIES[name] ?? whole;
    const code = hex ? parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
  });

/** What an office file may hold once it is unpacked, in bytes: a small one can become any size. */
const MOST_UNPACKED = 100 * 1024 * 1024;

/** The files in an archive that hold texts, each no larger than the archive says. */
async function unpack(content: ArrayBuffer, name: RegExp): Promise<Record<string, Uint8Array>> {
  const { unzipSync } = await import('fflate');
  let size = 0;
  return unzipSync(new Uint8Array(content), {
    filter(file) {
      if (!name.test(file.name)) return false;
      size += file.originalSize;
      if (size > MOST_UNPACKED) throw new Error('The file is too large once it is unpacked');
      return true;
    },
  });
}

/** The same archive without pictures and without surprises, for readers that unpack it themselves. */
async function plainArchive(content: ArrayBuffer): Promise<ArrayBuffer> {
  const isArchive = new DataView(content).getUint32(0) === 0x504b0304;
  // Workbooks of old are none.
  if (!isArchive) return content;
  const { zipSync } = await import('fflate');
  return zipSync(await unpack(content, /\.(?:xml|rels|bin)$|^mimetype$/i), { level: 0 }).buffer;
}

/** One line for each slide with text. */
async function pptxToText(content: ArrayBuffer): Promise<string> {
  const { strFromU8 } = await import('fflate');
  const SLIDE = /^ppt\/slides\/slide(\d+)\.xml$/;
  const entries = await unpack(content, SLIDE);
  const slides = Object.keys(entries).toSorted(
    (one, other) => Number(SLIDE.exec(one)![1]) - Number(SLIDE.exec(other)![1]),
  );
  return slides
    .flatMap((slide, index) => {
      const runs = strFromU8(entries[slide]!).matchAll(/<a:t(?:\s[^>]*)?>([^<]*)<\/a:t>/g);
      const text = [...runs]
        .map(([, run = '']) => decodeXmlEntities(run))
        .join(' ')
        .trim();
      return text ? [`Slide ${index + 1}: ${text}`] : [];
    })
    .join('\n');
}

/** In place of 3/11/26, which could be either of two days. */
const DAY = 'yyyy-mm-dd';

/** All sheets as comma-separated values. Rows and columns without any are left out: a sheet may span billions of cells. */
async function sheetToText(content: ArrayBuffer): Promise<string> {
  const { read, SSF, utils } = await import('@e965/xlsx');
  const { SheetNames, Sheets } = read(await plainArchive(content), { dense: false, cellNF: true, dateNF: DAY });
  /** As the sheet shows it, but for the long number of an account, of which that is only the beginning. */
  const textOf = (cell: CellObject): string => {
    // The reader can't write dd.mm.yyyy or yyyy年m月d日, and would show the number of the day.
    if (cell.w === undefined && /yy/i.test(String(cell.z))) return SSF.format(DAY, cell.v);
    const shown = utils.format_cell(cell);
    return /\dE\+\d+$/.test(shown) ? String(cell.v) : shown;
  };
  let room = MAX_TEXT_CHARS;
  const texts: string[] = [];
  for (const name of SheetNames) {
    if (room <= 0) break;
    const rows = new Map<number, Map<number, string>>();
    const columns = new Set<number>();
    for (const [address, cell] of Object.entries(Sheets[name]!) as [string, CellObject][]) {
      if (address.startsWith('!') || cell.t === 'z') continue;
      const { r, c } = utils.decode_cell(address);
      columns.add(c);
      rows.set(r, (rows.get(r) ?? new Map<number, string>()).set(c, textOf(cell)));
    }
    const order = [...columns].toSorted((one, other) => one - other);
    const lines = [`[Sheet: ${name}]`];
    for (const [, row] of [...rows].toSorted(([one], [other]) => one - other)) {
      if (room <= 0) break;
      const line = order.map(column => csvField(row.get(column) ?? '')).join(',');
      room -= line.length + 1;
      lines.push(line);
    }
    texts.push(lines.join('\n'));
  }
  return texts.join('\n\n');
}

const csvField = (text: string) => (/[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

async function docxToText(content: ArrayBuffer): Promise<string> {
  const { extractRawText } = await import('mammoth');
  const archive = await plainArchive(content);
  // In a browser it takes the one, under Node.js the other.
  return (await extractRawText({ arrayBuffer: archive, buffer: archive })).value;
}

const READERS = { docx: docxToText, pptx: pptxToText, sheet: sheetToText };
export type OfficeKind = keyof typeof READERS;

/** What can be read of an office file, at least up to the length that is sent. */
export const officeText = (kind: OfficeKind, content: ArrayBuffer): Promise<string> => READERS[kind](content);
