/*
 * Tests how files become attachments of a question: the text that `fileToAttachment` gets out of
 * them, the files it refuses, where long texts are cut, and what `useAttachments` reports about a
 * batch. The files are built in memory, from bare XML parts or by the spreadsheet library, so a
 * case can hold just what it is about.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { utils, type WorkBook, write } from '@e965/xlsx';
import { ToastContext } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { buildTextPreamble, clip, MAX_TEXT_CHARS } from './attachment.ts';
import { fileToAttachment } from './fileToAttachment.ts';
import { useAttachments } from './useAttachments.ts';

/**
 * No media type is given, so the name's ending is what marks the format.
 */
const zip = (name: string, entries: Record<string, string>) =>
  new File([zipSync(Object.fromEntries(Object.entries(entries).map(([path, text]) => [path, strToU8(text)])))], name);

/**
 * The last slide is stored first, and the empty second one gets no line but keeps its number.
 * `slide10.xml` thus becomes "Slide 3": its place after sorting by number, not the number in its
 * name.
 */
const deck = () =>
  zip('deck.PPTX', {
    'ppt/slides/slide10.xml': '<p><a:t>Last</a:t></p>',
    'ppt/slides/slide1.xml': '<p><a:t>Costs &amp;</a:t><a:t xml:space="preserve">savings&#33;</a:t></p>',
    'ppt/slides/slide2.xml': '<p></p>',
    'ppt/slideLayouts/slideLayout1.xml': '<a:t>Click to edit</a:t>',
  });

const document = () =>
  zip('note.docx', {
    '[Content_Types].xml':
      '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="xml" ContentType="application/xml"/><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>',
    '_rels/.rels':
      '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="r1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>',
    'word/document.xml':
      '<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body><w:p><w:r><w:t>Budget 2027</w:t></w:r></w:p></w:body></w:document>',
  });

/**
 * Writes one byte per character, so codes must stay below 256. A `File` made from a string would
 * hold UTF-8 instead.
 */
const bytes = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0));

/**
 * The comma in May must be quoted in the output, and the twelve digits in June must not shrink to
 * a form such as 2.10123E+11.
 */
const workbook = () => {
  const sheet = (value: string | number) =>
    utils.aoa_to_sheet([
      ['name', 'cost'],
      [value, 5],
    ]);
  const book = { SheetNames: ['May', 'June'], Sheets: { May: sheet('a,b'), June: sheet(210123456789) } };
  return new File([write(book, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer], 'costs.xlsx');
};

// The last case starts with the byte order mark of little-endian UTF-16, so `9\x8d` is read as
// 0x8d39, which is 费.
test.each([
  ['a presentation', deck, 'Slide 1: Costs & savings!\nSlide 3: Last'],
  ['a document', document, 'Budget 2027'],
  ['a workbook', workbook, '[Sheet: May]\nname,cost\n"a,b",5\n\n[Sheet: June]\nname,cost\n210123456789,5'],
  ['text of a spreadsheet', () => new File([bytes('\xff\xfe9\x8d(u\t\x001\x00')], 'b.txt'), '费用\t1'],
])('the agent reads %s as text', async (_case, file, text) => {
  expect(await fileToAttachment(file())).toMatchObject({ kind: 'text', text: expect.stringContaining(text) });
});

// In GBK `\xb7\xd1` is 费, in Windows-1252 `\xe7` is ç; with no mark in the file, the app's
// language has to decide.
test.each([
  ['zh', '\xb7\xd1\xd3\xc3,1', '费用,1'],
  ['pt-BR', 'Descri\xe7\xe3o;12,50', 'Descrição;12,50'],
])(
  'a table that names no encoding is read as the programs of its language write it: %s',
  async (language, text, is) => {
    await i18n.changeLanguage(language);
    expect(await fileToAttachment(new File([bytes(text)], 'b.csv'))).toMatchObject({ text: is });
  },
);

// 46357 is the spreadsheet serial number of 2026-12-01. The agent gets that one form, whichever
// order of day and month the cell's format has.
test.each(['m/d/yy', 'dd.mm.yyyy', 'yyyy年m月d日'])('a day that a sheet writes as %s can be told', async z => {
  const book = { SheetNames: ['May'], Sheets: { May: { '!ref': 'A1', A1: { t: 'n', v: 46357, z } } } } as const;
  const content = write(book as unknown as WorkBook, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer;
  expect(await fileToAttachment(new File([content], 'a.xlsx'))).toMatchObject({ text: '[Sheet: May]\n2026-12-01' });
});

test('of a sheet that spans billions of cells only the filled ones are read', async () => {
  const sheet = utils.aoa_to_sheet([['first'], [null, 5]]);
  const book = write(
    { SheetNames: ['May'], Sheets: { May: sheet } },
    { type: 'array', bookType: 'xlsx' },
  ) as ArrayBuffer;
  const files = unzipSync(new Uint8Array(book));
  // Moves the 5 to the last cell a sheet can have, in row 1,048,576 and column 16,384. The
  // expected text still has it in the second line and column, so the empty ones between are left
  // out.
  const cells = strFromU8(files['xl/worksheets/sheet1.xml']!).replaceAll('B2', 'XFD1048576');
  const content = zipSync({ ...files, 'xl/worksheets/sheet1.xml': strToU8(cells) });
  const start = performance.now();
  expect(await fileToAttachment(new File([content], 'a.xlsx'))).toMatchObject({ text: '[Sheet: May]\nfirst,\n,5' });
  expect(performance.now() - start).toBeLessThan(2000);
});

test('a file that would fill the memory is refused, whatever reads it', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Zeros pack very small, so the zip itself gives no hint of the 101 MiB inside.
  const content = zipSync({ 'ppt/slides/slide1.xml': new Uint8Array(101 * 1024 * 1024) }, { level: 1 });
  const read = ['deck.pptx', 'note.docx', 'costs.xlsx'].map(name => fileToAttachment(new File([content], name)));
  expect(await Promise.all(read)).toEqual([null, null, null]);
});

test('of a long text only the part that is sent is read, through whatever character that ends', async () => {
  // 费 takes three bytes in UTF-8, so a cut by bytes can fall inside a character; the result must
  // still equal a cut of the whole text.
  const file = new File(['费'.repeat(500_000)], 'a.txt');
  const whole = vi.spyOn(file, 'arrayBuffer');
  expect((await fileToAttachment(file))?.text).toBe(clip('费'.repeat(500_000)));
  expect(whole).not.toHaveBeenCalled();
});

test('only a longer text is cut', () => {
  const full = 'x'.repeat(MAX_TEXT_CHARS);
  expect(clip(full)).toBe(full);
  expect(clip(`${full}y`)).toBe(`${full}\n… (content too long, truncated)`);
  expect(buildTextPreamble([{ name: 'a.txt', content: 'A' }])).toBe('[Attached file: a.txt]\nA\n\n---\n\n');
});

test('what a batch leaves out is named once, and a question can wait for the rest', async () => {
  const toast = { info: vi.fn(), error: vi.fn(), success: vi.fn() };
  const { result } = renderHook(() => useAttachments(), {
    wrapper: ({ children }) => <ToastContext value={toast}>{children}</ToastContext>,
  });
  // Only `good.txt` can be used: `broken.docx` is no zip, and the message names it after the two
  // unsupported kinds although it came first.
  const files = ['broken.docx', 'a.exe', 'good.txt', 'b.zip'].map(name => new File(['text'], name));
  act(() => result.current.add(files));
  expect((await act(() => result.current.settled())).map(({ name }) => name)).toEqual(['good.txt']);
  await waitFor(() => expect(toast.info).toHaveBeenCalledOnce());
  expect(toast.info.mock.calls[0]?.[0]).toContain('a.exe、b.zip、broken.docx');
});
