import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { expect, onTestFinished, test } from 'vitest';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from './support/steer.ts';

const office = 'http://schemas.openxmlformats.org';
const note = zipSync({
  '[Content_Types].xml': strToU8(
    `<Types xmlns="${office}/package/2006/content-types"><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>`,
  ),
  '_rels/.rels': strToU8(
    `<Relationships xmlns="${office}/package/2006/relationships"><Relationship Id="r1" Type="${office}/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
  ),
  'word/document.xml': strToU8(
    `<w:document xmlns:w="${office}/wordprocessingml/2006/main"><w:body><w:p><w:r><w:t>Budget 2027</w:t></w:r></w:p></w:body></w:document>`,
  ),
});

/** A page with English text, with Chinese text, whose characters only a table of the reader's own tells, and with an empty cell. */
function invoice(): Buffer {
  const cells = '0 -50 Td (Use) Tj 100 0 Td (Hours) Tj 100 0 Td (Price) Tj -200 -30 Td (Disk) Tj 200 0 Td (0.09) Tj';
  const text = `BT /F1 18 Tf 40 200 Td (Total 4,065) Tj /F2 18 Tf 0 -50 Td <54088BA1> Tj /F1 18 Tf ${cells} ET`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 400 300] /Contents 4 0 R /Resources << /Font << /F1 5 0 R /F2 6 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong /Encoding /UniGB-UCS2-H /DescendantFonts [7 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 4 >> >>',
  ];
  const body = objects.map((object, index) => `${index + 1} 0 obj\n${object}\nendobj\n`).join('');
  return Buffer.from(`%PDF-1.4\n${body}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\n%%EOF`);
}

test('files go with a question as text and small pictures, to an engine that takes no documents', async () => {
  const vendor = await startFakeVendor();
  const programs = mkdtempSync(join(tmpdir(), 'tesvo-programs-'));
  onTestFinished(async () => {
    await vendor.stop();
    rmSync(programs, { recursive: true });
  });
  // What this machine may have of that name stays out of it.
  writeFileSync(join(programs, 'codex'), '#!/bin/sh\nexit 1\n');
  chmodSync(join(programs, 'codex'), 0o755);
  await using product = await startProduct({
    env: { TESVO_DEMO_MODEL: `${vendor.url}/v1`, PATH: `${programs}:${process.env.PATH}` },
  });
  const { control } = product;
  await enterLocalWorkspace(control);
  await control.evaluate("window.qan.agent.engines.setDefaults({ engine: 'codex', model: '', webSearch: false })");
  await openRoute(control, '/agent');
  await settled(control);

  const files = { 'note.docx': Buffer.from(note), 'invoice.pdf': invoice() };
  const encoded = Object.entries(files).map(([name, content]) => [name, content.toString('base64')]);
  await control.evaluate(`(async () => {
    const data = new DataTransfer();
    const photo = await new OffscreenCanvas(3000, 1500).getContext('2d').canvas.convertToBlob();
    data.items.add(new File([photo], 'photo.png', { type: 'image/png' }));
    const page = new OffscreenCanvas(1000, 4000).getContext('2d');
    for (let line = 0; line < 100; line++) page.fillRect(50, 40 * line + 5, 900, 30);
    data.items.add(new File([await page.canvas.convertToBlob()], 'page.png', { type: 'image/png' }));
    const screens = await new OffscreenCanvas(3840, 1080).getContext('2d').canvas.convertToBlob();
    data.items.add(new File([screens], 'screens.png', { type: 'image/png' }));
    for (const [name, content] of ${JSON.stringify(encoded)}) {
      const type = name.endsWith('.pdf') ? 'application/pdf' : '';
      data.items.add(new File([Uint8Array.from(atob(content), byte => byte.charCodeAt(0))], name, { type }));
    }
    const field = document.querySelector('textarea');
    field.dispatchEvent(new DragEvent('drop', { dataTransfer: data, bubbles: true, cancelable: true }));
    field.focus();
  })()`);
  // Sent at once: the question waits for its files.
  await control.type('Read them');
  await control.press('Enter');

  const question = await control.waitFor<string>(`(async () => {
    const { list, get } = window.qan.agent.sessions;
    const [session] = await list();
    return session && (await get(session.id))[0]?.content;
  })()`);
  expect(question).toContain('[Attached file: note.docx]\nBudget 2027');
  expect(question).toMatch(/\[Attached file: invoice\.pdf\]\nTotal 4,065\s+合计/);
  expect(question).toMatch(/^Use +Hours +Price\nDisk +0\.09$/m);
  const [headings, costs] = ['Price', '0.09'].map(cell => question.split('\n').find(line => line.endsWith(cell))!);
  expect(costs!.indexOf('0.09')).toBe(headings!.indexOf('Price'));
  // A long page is cut between its lines, in place of shrinking until nothing can be read.
  const pictures = await control.waitFor<{ type: string; size: number[]; ends: number[] }[]>(`(() => {
    const images = [...document.querySelectorAll('[data-slot=message] img')];
    return images.length > 1 && images.every(image => image.naturalWidth) && images.map(image => {
      const { naturalWidth: width, naturalHeight: height, src } = image;
      const drawing = new OffscreenCanvas(width, height).getContext('2d');
      drawing.drawImage(image, 0, 0);
      const ends = [0, height - 1].map(row => drawing.getImageData(width / 2, row, 1, 1).data[0] > 128 ? 1 : 0);
      return { type: src.slice(0, 15), size: [width, height], ends };
    });
  })()`);
  const [photo, ...pieces] = pictures;
  // Two screens in one picture would shrink until nobody can read them.
  expect(pieces.splice(-2).map(({ size }) => size)).toEqual([1, 2].map(() => [1600, 900]));
  expect(photo).toMatchObject({ type: 'data:image/jpeg', size: [1600, 800] });
  expect(pieces.map(({ size, ends }) => [size[0], ...ends])).toEqual([1, 2, 3].map(() => [1000, 1, 1]));
  expect(pieces.reduce((sum, { size }) => sum + size[1]!, 0)).toBe(4000);
});
