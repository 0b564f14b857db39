import { act, renderHook, waitFor } from '@testing-library/react';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { utils, write } from '@e965/xlsx';
import { ToastContext } from '#page/components/useToast.tsx';
import '#page/config/i18n.ts';
import { buildTextPreamble, clip, MAX_TEXT_CHARS } from './attachment.ts';
import { fileToAttachment } from './fileToAttachment.ts';
import { useAttachments } from './useAttachments.ts';

const zip = (name: string, entries: Record<string, string>) =>
  new File([zipSync(Object.fromEntries(Object.entries(entries).map(([path, text]) => [path, strToU8(text)])))], name);

const deck = () =>
  zip('deck.PPTX', {
    'ppt/slides/slide10.xml': '<p><a:t>Last</a:t></p>',
    'ppt/slides/slide1.xml': '<p><a:t>Costs &amp;</a:t><a:t xml:space="preserve">savings&#33;</a:t></p>',
    'ppt/slides/slide2.xml': '<p></p>',
    'ppt/slideLayouts/slideLayout1.xml': '<a:t>Click to edit</a:t>',
  });

const document = (body: string) => () =>
  zip('note.docx', {
    '[Content_Types].xml':
      '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="xml" ContentType="application/xml"/><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>',
    '_rels/.rels':
      '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="r1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>',
    'word/document.xml': `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body>${body}</w:body></w:document>`,
    'word/footnotes.xml': `<w:footnotes xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:footnote w:id="2">${paragraph('Up to 10,000 USD')}</w:footnote></w:footnotes>`,
  });
const paragraph = (...lines: string[]) =>
  `<w:p><w:r>${lines.map(line => `<w:t>${line}</w:t>`).join('<w:br/>')}</w:r></w:p>`;
const cell = (text: string, look = '') => `<w:tc><w:tcPr>${look}</w:tcPr>${paragraph(text)}</w:tc>`;
const row = (...cells: string[]) => `<w:tr>${cells.join('')}</w:tr>`;
const table = `<w:tbl>${[
  row(cell('Cloud'), cell('Costs', '<w:gridSpan w:val="2"/>'), cell('Share')),
  row(cell('AWS', '<w:vMerge w:val="restart"/>'), cell('EC2'), cell(''), cell('70 %')),
  row(cell('', '<w:vMerge/>'), cell('S3'), cell('1,500'), cell('')),
].join('')}</w:tbl>`;

const bytes = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0));

const workbook = () => {
  const sheet = (value: string | number) =>
    utils.aoa_to_sheet([
      ['name', 'cost'],
      [value, 5],
    ]);
  const book = { SheetNames: ['May', 'June'], Sheets: { May: sheet('a,b'), June: sheet(210123456789) } };
  return new File([write(book, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer], 'costs.xlsx');
};

/** With amounts shown without cents or sign, in thousands, whole, as a share and as days, which countries write otherwise. */
const budget = () => {
  const formats: [number, string][] = [
    [1234.56, '#,##0'],
    [-1234567.89, '$#,##0,"K"'],
    [1234.5, '$#,##0.00'],
    [-620, '#,##0.00;[Red]#,##0.00'],
    [-620, '#,##0.00 S/.'],
    [0.25, '0%'],
    [46357, 'm/d/yy'],
    [46357, 'dd/mm'],
    [46357, 'mm/yy'],
    [46357.5, 'dd/mm/yyyy hh:mm'],
    [46357, 'mmm-yy'],
    [46357, 'dd.mm.yyyy'],
    [46357.5, '[$-804]yyyy年m月d日 h:mm'],
    [46357, '#,##0.00 EUR'],
  ];
  const sheet = utils.aoa_to_sheet([formats.map(([v, z]) => ({ t: 'n', v, z }))]);
  const content = write({ SheetNames: ['May'], Sheets: { May: sheet } }, { type: 'array', bookType: 'xlsx' });
  return new File([content as ArrayBuffer], 'budget.xlsx');
};
const BUDGET =
  '"1,235 (1234.56)","-$1,235K (-1234567.89)","$1,234.50",620.00 (-620),-620,25%,2026-12-01,2026-12-01,2026-12-01,2026-12-01 12:00,Dec-26,2026-12-01,2026-12-01 12:00,46357';

/** As programs write it, with 0 or nothing as the result: Excel works out the sum when it opens the file. */
const uncalculated = (result: string) => () => {
  const sheet = utils.aoa_to_sheet([[12, 30, { t: 'n', v: 0, f: 'A1+B1' }, 0]]);
  const content = write({ SheetNames: ['May'], Sheets: { May: sheet } }, { type: 'array', bookType: 'xlsx' });
  const files = unzipSync(new Uint8Array(content as ArrayBuffer));
  const book = strFromU8(files['xl/workbook.xml']!).replace('</workbook>', '<calcPr fullCalcOnLoad="1"/></workbook>');
  const cells = strFromU8(files['xl/worksheets/sheet1.xml']!).replace('</f><v>0</v>', `</f>${result}`);
  const texts = { 'xl/workbook.xml': strToU8(book), 'xl/worksheets/sheet1.xml': strToU8(cells) };
  return new File([zipSync({ ...files, ...texts })], 'sums.xlsx');
};

const filtered = () => {
  const sheet = utils.aoa_to_sheet([
    ['team', 'Oct', 'cost'],
    ['web', 8, 10],
    ['data', 9, 20],
    ['web', 4, 5],
  ]);
  sheet['!rows'] = [{}, {}, { hidden: true }];
  sheet['!cols'] = [{}, { hidden: true }];
  const book = {
    SheetNames: ['May', 'Old'],
    Sheets: { May: sheet, Old: utils.aoa_to_sheet([[7]]) },
    Workbook: { Sheets: [{}, { Hidden: 1 as const }] },
  };
  return new File([write(book, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer], 'teams.xlsx');
};
const FILTERED = `[Hidden columns, which the user doesn't see, stand last: 1]
team,cost,Oct
web,10,8
web,5,4
[Rows that are filtered out or hidden: the user doesn't see them]
data,20,9

[Sheet: Old] (hidden)
7`;

test.each([
  ['a filtered list apart from the rows and columns that nobody sees', filtered, FILTERED],
  ['a budget to the cent', budget, BUDGET],
  ['a sum that nobody has worked out', uncalculated('<v>0</v>'), '12,30,=A1+B1,0'],
  ['a sum without any result', uncalculated('<v></v>'), '12,30,=A1+B1,0'],
  ['a presentation', deck, 'Slide 1: Costs & savings!\nSlide 3: Last'],
  [
    'a corrected amount of a presentation',
    () => {
      const run = (text: string, look = '') => `<a:r><a:rPr lang="de-DE"${look}/><a:t>${text}</a:t></a:r>`;
      const slide = `<a:p>${run('Total')}</a:p><a:p>${run('5', ' strike="sngStrike"')}</a:p><a:p>${run('4,0')}${run('65')}<a:br/>${run('EUR')}</a:p>`;
      return zip('deck.pptx', { 'ppt/slides/slide1.xml': slide });
    },
    'Slide 1: Total ~~5~~ 4,065 EUR',
  ],
  ['lines of a document', document(paragraph('Budget 2027', '500')), 'Budget 2027\n500'],
  [
    'a price of a document that is crossed out',
    document('<w:p><w:r><w:rPr><w:strike/></w:rPr><w:t>900</w:t></w:r><w:r><w:t> 800 EUR</w:t></w:r></w:p>'),
    '~~900~~ 800 EUR',
  ],
  [
    'a footnote of a document',
    document('<w:p><w:r><w:t>12 %</w:t><w:footnoteReference w:id="2"/></w:r></w:p>'),
    '12 %[footnote 2]\n\n[footnote 2] Up to 10,000 USD',
  ],
  ['a table of a document', document(table), 'Cloud,Costs,,Share\nAWS,EC2,,70 %\n,S3,"1,500",\n'],
  ['a workbook', workbook, '[Sheet: May]\nname,cost\n"a,b",5\n\n[Sheet: June]\nname,cost\n210123456789,5'],
  ['a Chinese export', () => new File([new Uint8Array([0xb7, 0xd1, 0xd3, 0xc3, 0x2c, 0x31])], 'b.csv'), '费用,1'],
  ['a Chinese export of short names', () => new File([bytes('A\xc7\xf8,B\xc7\xf8')], 'b.csv'), 'A区,B区'],
  ['a Portuguese export', () => new File([bytes('Descri\xe7\xe3o;12,50')], 'b.csv'), 'Descrição;12,50'],
  ['a German export', () => new File([bytes('Gr\xf6\xdfe;B\xfcro')], 'b.csv'), 'Größe;Büro'],
  [
    'a Chinese page that is called a workbook',
    () =>
      new File([bytes('<table><tr><td>\xb7\xd1\xd3\xc3</td><td>3/11/2026</td><td>12,50</td></tr></table>')], 'b.xls'),
    '费用,3/11/2026,"12,50"',
  ],
  ['a list that is called a workbook', () => new File(['Ort\tKosten\nBüro\t12,50'], 'b.xls'), 'Büro,"12,50"'],
  ['text of a spreadsheet', () => new File([bytes('\xff\xfe9\x8d(u\t\x001\x00')], 'b.txt'), '费用\t1'],
])('the agent reads %s as text', async (_case, file, text) => {
  expect(await fileToAttachment(file())).toMatchObject({ kind: 'text', text: expect.stringContaining(text) });
});

test('of a sheet that spans billions of cells only the filled ones are read', async () => {
  const sheet = utils.aoa_to_sheet([['first'], [null, 5]]);
  const book = write(
    { SheetNames: ['May'], Sheets: { May: sheet } },
    { type: 'array', bookType: 'xlsx' },
  ) as ArrayBuffer;
  const files = unzipSync(new Uint8Array(book));
  const cells = strFromU8(files['xl/worksheets/sheet1.xml']!).replaceAll('B2', 'XFD1048576');
  const content = zipSync({ ...files, 'xl/worksheets/sheet1.xml': strToU8(cells) });
  const start = performance.now();
  expect(await fileToAttachment(new File([content], 'a.xlsx'))).toMatchObject({ text: '[Sheet: May]\nfirst,\n,5' });
  expect(performance.now() - start).toBeLessThan(2000);
});

test('a file that would fill the memory is refused, whatever reads it', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const content = zipSync({ 'ppt/slides/slide1.xml': new Uint8Array(101 * 1024 * 1024) }, { level: 1 });
  const read = ['deck.pptx', 'note.docx', 'costs.xlsx'].map(name => fileToAttachment(new File([content], name)));
  expect(await Promise.all(read)).toEqual([null, null, null]);
});

test('of a long text only the part that is sent is read, through whatever character that ends', async () => {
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
  const files = ['broken.docx', 'a.exe', 'good.txt', 'b.zip'].map(name => new File(['text'], name));
  act(() => result.current.add(files));
  expect((await act(() => result.current.settled())).map(({ name }) => name)).toEqual(['good.txt']);
  await waitFor(() => expect(toast.info).toHaveBeenCalledOnce());
  expect(toast.info.mock.calls[0]?.[0]).toContain('a.exe、b.zip、broken.docx');
});
