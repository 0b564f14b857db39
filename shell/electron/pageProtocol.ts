import { basename, dirname } from 'node:path';
import { protocol } from 'electron';
import { readPageFile } from '../readPageFile.ts';

const SCHEME = 'tesvo';
const ORIGIN = `${SCHEME}://app`;
let folder = '';

export const withoutQuery = (address: string): string => address.replace(/[?#].*/s, '');

/** Must run before the desktop is ready. With a scheme of its own the page has a fixed origin that its storage belongs to. */
export function registerPageProtocol(): void {
  const privileges = { standard: true, secure: true, supportFetchAPI: true, codeCache: true };
  protocol.registerSchemesAsPrivileged([{ scheme: SCHEME, privileges }]);
}

/**
 * The files are read through Node, which keeps the program's archive open. An installer may replace the archive while
 * the program runs, and then the files lie at other places in it.
 */
export function servePages(): void {
  protocol.handle(SCHEME, async request => {
    const file = folder ? await readPageFile(folder, request.url) : undefined;
    if (!file) return new Response(null, { status: 404 });
    return new Response(file.content, { headers: { 'Content-Type': file.type } });
  });
}

/** The address under which a page is loaded: its own for a development server's, else one under the fixed origin. */
export function pageAddress(target: string, query: Record<string, string>): URL {
  const fromServer = /^https?:/.test(target);
  if (!fromServer) folder = dirname(target);
  const address = new URL(fromServer ? target : `${ORIGIN}/${encodeURIComponent(basename(target))}`);
  for (const [name, value] of Object.entries(query)) address.searchParams.set(name, value);
  return address;
}
