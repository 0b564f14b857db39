/*
 * Drops a Word file, a PDF and a large photo on the question field and checks what becomes of
 * them. The two documents are built here by hand, so their text is known exactly. The files enter
 * through a real drop event in the page; the stored question then shows their text, and the
 * message on the page shows the reduced picture.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { expect, onTestFinished, test } from 'vitest';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute } from './support/steer.ts';

const office = 'http://schemas.openxmlformats.org';
/**
 * A minimal Word file: the content types name the main part, the relationships point to it, and
 * the document holds one paragraph.
 */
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

/** A page with English text and with Chinese text, whose characters only a table of the reader's own tells. */
function invoice(): Buffer {
  // `F1` writes plain letters. `F2` takes two-byte character codes, so `<54088BA1>` is U+5408 and
  // U+8BA1, the 合计 expected below. The second text stands 50 units lower, on a line of its own.
  const text = 'BT /F1 18 Tf 40 200 Td (Total 4,065) Tj /F2 18 Tf 0 -50 Td <54088BA1> Tj ET';
  // An object's number is its place in this list plus one, so references such as `4 0 R` break
  // when entries are moved or inserted.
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
  // `Size` is one more than the number of objects, here 8, because numbering starts at 0.
  return Buffer.from(`%PDF-1.4\n${body}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\n%%EOF`);
}

test('files go with a question as text and small pictures, to an engine that takes no documents', async () => {
  const vendor = await startFakeVendor();
  const programs = mkdtempSync(join(tmpdir(), 'tesvo-programs-'));
  // Runs after the test function has ended, and so after `await using` has closed the product,
  // which needs the vendor and this folder until then.
  onTestFinished(async () => {
    await vendor.stop();
    rmSync(programs, { recursive: true });
  });
  // What this machine may have of that name stays out of it.
  writeFileSync(join(programs, 'codex'), '#!/bin/sh\nexit 1\n');
  // Without the executable bit a search along `PATH` would pass over this file and could find
  // another `codex`.
  chmodSync(join(programs, 'codex'), 0o755);
  await using product = await startProduct({
    env: { TESVO_DEMO_MODEL: `${vendor.url}/v1`, PATH: `${programs}:${process.env.PATH}` },
  });
  const { control } = product;
  await enterLocalWorkspace(control);
  // Set before the agent's page opens, so that the page finds this engine as its default.
  await control.evaluate("window.qan.agent.engines.setDefaults({ engine: 'codex', model: '', webSearch: false })");
  await openRoute(control, '/agent');
  // A question is prepared for the engine that the page knows of.
  await control.waitFor("document.querySelector('[data-slot=ai-provider-logo]')?.textContent === 'CX'");

  const files = { 'note.docx': Buffer.from(note), 'invoice.pdf': invoice() };
  // The contents travel inside the source text of the script below, so they go as base64 and are
  // turned back into bytes there.
  const encoded = Object.entries(files).map(([name, content]) => [name, content.toString('base64')]);
  // The photo is drawn at 3000 by 1500 pixels, well above the size expected below. The Word file
  // gets no type, as a system that doesn't know the ending would hand it over, so its name has to
  // tell what it is. The field is focused last, ready for typing.
  await control.evaluate(`(async () => {
    const data = new DataTransfer();
    const photo = await new OffscreenCanvas(3000, 1500).getContext('2d').canvas.convertToBlob();
    data.items.add(new File([photo], 'photo.png', { type: 'image/png' }));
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

  // Gives nothing until a session with a first message exists, so the wait lasts until the files
  // have been read and the question is stored.
  const question = await control.waitFor<string>(`(async () => {
    const { list, get } = window.qan.agent.sessions;
    const [session] = await list();
    return session && (await get(session.id))[0]?.content;
  })()`);
  expect(question).toContain('[Attached file: note.docx]\nBudget 2027');
  // The white space between the two texts may be a line break or spaces, depending on how the
  // reader joins lines.
  expect(question).toMatch(/\[Attached file: invoice\.pdf\]\nTotal 4,065\s+合计/);
  // `naturalWidth` is 0 until the picture is decoded, which keeps the wait going. The first 15
  // characters are just `data:image/jpeg`.
  const picture = await control.waitFor<{ type: string; width: number }>(`(() => {
    const image = document.querySelector('[data-slot=message] img');
    return image?.naturalWidth && { type: image.src.slice(0, 15), width: image.naturalWidth };
  })()`);
  // The PNG of 3000 pixels has become a JPEG of 1600.
  expect(picture).toEqual({ type: 'data:image/jpeg', width: 1600 });
});
