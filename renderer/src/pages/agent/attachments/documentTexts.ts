// Each reader is loaded when the first file of its kind comes.

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

const decodeXmlEntities = (text: string) =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex?: string, decimal?: string, name?: string) => {
    if (name) return ENTITIES[name] ?? whole;
    const code = hex ? parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
  });

/** One line for each slide with text. */
export async function pptxToText(file: File): Promise<string> {
  const { unzipSync, strFromU8 } = await import('fflate');
  const SLIDE = /^ppt\/slides\/slide(\d+)\.xml$/;
  const entries = unzipSync(new Uint8Array(await file.arrayBuffer()), { filter: ({ name }) => SLIDE.test(name) });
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

/** All sheets as comma-separated values. */
export async function sheetToText(file: File): Promise<string> {
  const { read, utils } = await import('@e965/xlsx');
  const { SheetNames, Sheets } = read(await file.arrayBuffer());
  return SheetNames.map(name => `[Sheet: ${name}]\n${utils.sheet_to_csv(Sheets[name]!)}`).join('\n\n');
}

export async function docxToText(file: File): Promise<string> {
  const { extractRawText } = await import('mammoth');
  const content = await file.arrayBuffer();
  // In a browser it takes the one, under Node.js the other.
  return (await extractRawText({ arrayBuffer: content, buffer: content } as { arrayBuffer: ArrayBuffer })).value;
}

/** UTF-8, else what Chinese programs write: their exports name no encoding. */
export async function readText(file: File): Promise<string> {
  const content = await file.arrayBuffer();
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(content);
  } catch {
    return new TextDecoder('gb18030').decode(content);
  }
}
