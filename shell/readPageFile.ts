import { readFile } from 'node:fs/promises';
import { extname, join, relative, sep } from 'node:path';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
};

/** What lies under an address of the page, in its folder and nowhere else; undefined when there is no such file. */
export async function readPageFile(
  folder: string,
  address: string,
): Promise<{ type: string; content: Buffer<ArrayBuffer> } | undefined> {
  try {
    const file = join(folder, decodeURIComponent(new URL(address).pathname));
    if (relative(folder, file).split(sep)[0] === '..') return undefined;
    return { type: TYPES[extname(file)] ?? 'application/octet-stream', content: await readFile(file) };
  } catch {
    return undefined;
  }
}
