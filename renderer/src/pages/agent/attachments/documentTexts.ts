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

/** Workbooks of old are none. */
const isArchive = (content: ArrayBuffer) => new DataView(content).getUint32(0) === 0x504b0304;

/** The same archive without pictures and without surprises, for readers that unpack it themselves. */
async function plainArchive(content: ArrayBuffer): Promise<ArrayBuffer> {
  if (!isArchive(content)) return content;
  const { zipSync } = await import('fflate');
  return zipSync(await unpack(content, /\.(?:xml|rels|bin)$|^mimetype$/i), { level: 0 }).buffer;
}

/** Beside a new price the old one would pass for another that counts. */
const crossedOut = (text: string, isCrossedOut: boolean) => (isCrossedOut && text.trim() ? `~~${text}~~` : text);

/**
 * The texts of a slide. One that was corrected stands there in several pieces, which are one word or amount: with blanks
 * between them 4,065 would be 4,0 and 65.
 */
function slideText(slide: string): string {
  let end = 0;
  let text = '';
  for (const { 0: element, 1: piece = '', index } of slide.matchAll(/<a:t(?:\s[^>]*)?>([^<]*)<\/a:t>/g)) {
    const between = slide.slice(end, index);
    const goesOn = /<\/a:(?:r|fld)>/.test(between) && !/<\/a:p>|<a:br\b/.test(between);
    const isCrossedOut = /\bstrike="(?:sng|dbl)/.test(between.slice(between.lastIndexOf('<a:r>')));
    text += (goesOn ? '' : ' ') + crossedOut(decodeXmlEntities(piece), isCrossedOut);
    end = index + element.length;
  }
  return text.trim();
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
      const text = slideText(strFromU8(entries[slide]!));
      return text ? [`Slide ${index + 1}: ${text}`] : [];
    })
    .join('\n');
}

/** 2/1 and 2/1/26 are the first of February, the second of January or a month: the file doesn't say which its user sees. */
const DAY_AND_MONTH = /^\d{1,2}[-/.]\d{1,2}\b/;

const isXlsx = async (content: ArrayBuffer) =>
  isArchive(content) && Object.keys(await unpack(content, /^xl\/workbook\.xml$/)).length > 0;

/** Stands between what the user sees of a sheet and the rest: in one list a model would add up both. */
const HIDDEN_ROWS = "[Rows that are filtered out or hidden: the user doesn't see them]";
const hiddenColumns = (count: number) => `[Hidden columns, which the user doesn't see, stand last: ${count}]`;

const hiddenLast = (isHidden: (place: number) => boolean) => (one: number, other: number) =>
  Number(isHidden(one)) - Number(isHidden(other)) || one - other;

/** All sheets as comma-separated values. Rows and columns without any are left out: a sheet may span billions of cells. */
async function sheetToText(content: ArrayBuffer): Promise<string> {
  const { read, SSF, utils } = await import('@e965/xlsx');
  // The reader takes a formula without a result for an empty cell. In other workbooks one of those can stand for billions.
  const sheetStubs = await isXlsx(content);
  const { SheetNames, Sheets, Workbook } = read(await plainArchive(content), {
    dense: false,
    // In a text that is called a workbook 3/11/2026 may be the third of November.
    raw: true,
    cellNF: true,
    sheetStubs,
    // Without it nothing tells which rows are hidden.
    cellStyles: true,
  });
  // Programs that write formulas leave their results to whoever opens the file, with 0 or nothing in the place of each.
  const { CalcPr } = (Workbook ?? {}) as { CalcPr?: { fullCalcOnLoad?: unknown } };
  const isUncalculated = /^(?:1|true)$/.test(String(CalcPr?.fullCalcOnLoad));
  const dayOf = (value: number, format: string): string => SSF.format(format, value, Workbook?.WBProps);
  const textOf = (cell: CellObject) => {
    if ((isUncalculated || cell.t === 'z') && cell.f && !cell.v) return `=${cell.f}`;
    // The reader takes no bare dd.mm.yyyy or yyyy年m月d日, as many programs write them: it would show a day as 46357.
    const isUnread = cell.w === undefined;
    const shown = utils.format_cell(cell);
    const { t, v, z = '' } = cell;
    if (t !== 'n' || typeof v !== 'number') return shown;
    // An amount in "S/." has the format of a time. No day or time is below zero.
    const isAmount =
      v < 0 || !SSF.is_date(String(z)) || (isUnread && /[#0]/.test(String(z).replaceAll(/\[[^\]]*\]/g, '')));
    if (isAmount) return numberText(v, shown);
    if (!isUnread && !DAY_AND_MONTH.test(shown)) return shown;
    return dayOf(v, /h/i.test(String(z)) ? 'yyyy-mm-dd hh:mm' : 'yyyy-mm-dd');
  };
  let room = MAX_TEXT_CHARS;
  const texts: string[] = [];
  for (const [index, name] of SheetNames.entries()) {
    if (room <= 0) break;
    const { '!rows': rowLooks, '!cols': columnLooks } = Sheets[name]!;
    const isHidden = (row: number) => Boolean(rowLooks?.[row]?.hidden);
    const isHiddenColumn = (column: number) => Boolean(columnLooks?.[column]?.hidden);
    const rows = new Map<number, Map<number, string>>();
    const columns = new Set<number>();
    for (const [address, cell] of Object.entries(Sheets[name]!) as [string, CellObject][]) {
      if (address.startsWith('!') || (cell.t === 'z' && !cell.f)) continue;
      const { r, c } = utils.decode_cell(address);
      columns.add(c);
      rows.set(r, (rows.get(r) ?? new Map<number, string>()).set(c, textOf(cell)));
    }
    const order = [...columns].toSorted(hiddenLast(isHiddenColumn));
    const lines = [`[Sheet: ${name}]${Workbook?.Sheets?.[index]?.Hidden ? ' (hidden)' : ''}`];
    const unseen = order.filter(isHiddenColumn).length;
    if (unseen) lines.push(hiddenColumns(unseen));
    const byRow = hiddenLast(isHidden);
    const inOrder = [...rows].toSorted(([one], [other]) => byRow(one, other));
    const firstHidden = inOrder.find(([number]) => isHidden(number))?.[0];
    for (const [number, row] of inOrder) {
      if (room <= 0) break;
      if (number === firstHidden) lines.push(HIDDEN_ROWS);
      const line = order.map(column => csvField(row.get(column) ?? '')).join(',');
      room -= line.length + 1;
      lines.push(line);
    }
    texts.push(lines.join('\n'));
  }
  return texts.join('\n\n');
}

/**
 * A cell may show less than it holds: thousands, whole amounts, most digits of an account's number not at all, or that it is
 * below zero only by its colour.
 */
function numberText(value: number, shown: string): string {
  const exact = String(Number(value.toPrecision(15)));
  if ((value && !shown) || /\dE[+-]\d+$/.test(shown)) return exact;
  const read = Number(shown.replace(/[^\d.]/g, '')) / (shown.includes('%') ? 100 : 1);
  const size = Math.abs(value);
  const isWhole = Math.abs(read - size) <= 0.005 * Math.min(1, size) && (value >= 0 || /[-(]/.test(shown));
  return isWhole ? shown : `${shown} (${exact})`;
}

const csvField = (text: string) => (/[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/** A piece of a text document, as its reader tells it. */
interface DocxPiece {
  type: string;
  value?: string;
  children?: DocxPiece[];
  /** Of a table's cell. */
  colSpan?: number;
  rowSpan?: number;
  /** Of what refers to a footnote. */
  noteType?: string;
  noteId?: string;
  /** Of words that are crossed out. */
  isStrikethrough?: boolean;
}

interface DocxDocument extends DocxPiece {
  notes: { resolve: (reference: DocxPiece) => { body: DocxPiece[] } | null };
}

const noteMark = ({ noteType, noteId }: DocxPiece) => `[${noteType} ${noteId}]`;
const notesIn = (piece: DocxPiece): DocxPiece[] =>
  piece.type === 'noteReference' ? [piece] : (piece.children ?? []).flatMap(notesIn);

/** The reader's own text joins the figures around a line break, and has neither the rows of a table nor its empty cells. */
function textOfDocx(piece: DocxPiece): string {
  const { type, value = '', children = [] } = piece;
  if (type === 'tab') return '\t';
  if (type === 'break') return '\n';
  if (type === 'noteReference') return noteMark(piece);
  if (type === 'table') return `${tableRows(piece).join('\n')}\n\n`;
  const text = value + children.map(textOfDocx).join('');
  return crossedOut(text, piece.isStrikethrough === true) + (type === 'paragraph' ? '\n\n' : '');
}

/** Comma-separated values. A cell that covers others stands in the place of the first. */
function tableRows({ children: rows = [] }: DocxPiece): string[] {
  /** How many more rows the last cell of each column covers. */
  const covered: number[] = [];
  return rows.map(({ children: cells = [] }) => {
    const row: string[] = [];
    const passCovered = () => {
      for (; covered[row.length]; row.push('')) covered[row.length]! -= 1;
    };
    for (const cell of cells) {
      passCovered();
      const { colSpan = 1, rowSpan = 1 } = cell;
      const texts = [csvField(textOfDocx(cell).trim()), ...Array<string>(colSpan - 1).fill('')];
      covered.splice(row.length, colSpan, ...texts.map(() => rowSpan - 1));
      row.push(...texts);
    }
    passCovered();
    return row.join();
  });
}

async function docxToText(content: ArrayBuffer): Promise<string> {
  const { convertToHtml } = await import('mammoth');
  const archive = await plainArchive(content);
  let text = '';
  const transformDocument = (document: DocxDocument): DocxPiece => {
    const notes = notesIn(document).map(note => {
      const { body = [] } = document.notes.resolve(note) ?? {};
      return `${noteMark(note)} ${body.map(textOfDocx).join('').trimStart()}`;
    });
    text = textOfDocx(document) + notes.join('');
    return { ...document, children: [] };
  };
  // In a browser it takes the one, under Node.js the other.
  await convertToHtml({ arrayBuffer: archive, buffer: archive }, { transformDocument });
  return text;
}

const READERS = { docx: docxToText, pptx: pptxToText, sheet: sheetToText };
export type OfficeKind = keyof typeof READERS;

/** What can be read of an office file, at least up to the length that is sent. */
export const officeText = (kind: OfficeKind, content: ArrayBuffer): Promise<string> => READERS[kind](content);
