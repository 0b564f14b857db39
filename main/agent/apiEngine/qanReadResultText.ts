/*
 * Turns the result of a data tool into text for the model. Texts are joined; if there are
 * spreadsheets, they are checked, saved under their hash, and described in JSON together with the
 * result. Failures are thrown, so that the caller's tool call fails with their message.
 */
import { createHash } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
const MAX_ATTACHMENT = 4 * 1024 * 1024;
const DELIVERY =
  'Saved local files. outputFile is a local path, not a public URL; do not present the qan:// attachment ID as a download link.';

interface Item {
  type?: string;
  text?: string;
  resource?: { uri?: string; mimeType?: string; blob?: string };
}

const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

/** What the model reads of a data tool's result. Spreadsheets in it are saved in the folder, and named. */
export async function qanReadResultText(result: unknown, exportFolder: string): Promise<string> {
  const { content, isError, structuredContent } = (result ?? {}) as {
    content?: unknown;
    isError?: boolean;
    structuredContent?: unknown;
  };
  if (!Array.isArray(content)) throw new Error('QAN returned no immediate read content');
  const items = content as Item[];
  const text = items
    .filter(({ type }) => type === 'text')
    .map(item => item.text ?? '')
    .join('\n');
  // Comes before the attachments, so a failed query saves nothing.
  if (isError) throw new Error(text || 'The query failed without a reason');
  // All are checked before the first is saved.
  const files = items.flatMap(({ type, resource }) => (type === 'resource' && resource?.blob ? [check(resource)] : []));
  if (!files.length) return text;
  const attachments = [];
  for (const file of files) attachments.push(await save(file, exportFolder));
  return JSON.stringify({ result: structuredContent ?? text, attachments, delivery: DELIVERY });
}

interface Attachment {
  bytes: Buffer;
  hash: string;
}

function check({ uri = '', mimeType, blob = '' }: NonNullable<Item['resource']>): Attachment {
  // Exactly 64 hex digits may stand in the name, so the file name built from it can't lead out of
  // the folder.
  const hash = /^qan:\/\/download\/([0-9a-f]{64})\.xlsx$/.exec(uri)?.[1];
  if (!hash || mimeType !== XLSX) throw new Error('Unsupported QAN read attachment');
  const bytes = Buffer.from(blob, 'base64');
  // Decoding skips characters that aren't base64; encoding again and comparing finds them.
  if (bytes.length > MAX_ATTACHMENT || sha256(bytes) !== hash || bytes.toString('base64') !== blob) {
    throw new Error('Invalid QAN read attachment bytes or checksum');
  }
  return { bytes, hash };
}

async function save({ bytes, hash }: Attachment, folder: string) {
  const fileName = `qan-read-${hash}.xlsx`;
  const outputFile = join(folder, fileName);
  await mkdir(folder, { recursive: true, mode: 0o700 });
  try {
    // The flag wx refuses to overwrite a file that exists.
    await writeFile(outputFile, bytes, { flag: 'wx', mode: 0o600 });
  } catch (error) {
    // A file with this name counts as saved only if its content has the right hash; otherwise the
    // first error goes on.
    const isSaved = (error as NodeJS.ErrnoException).code === 'EEXIST' && sha256(await readFile(outputFile)) === hash;
    if (!isSaved) throw error;
  }
  return { outputFile, fileName, fileSize: bytes.length, sha256: hash };
}
