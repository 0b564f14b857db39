import { basename, dirname, join, relative, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { net, protocol } from 'electron';

const SCHEME = 'tesvo';
const ORIGIN = `${SCHEME}://app`;
let folder = '';

export const withoutQuery = (address: string): string => address.replace(/[?#].*/s, '');

/** Must run before the desktop is ready. With a scheme of its own the page has a fixed origin that its storage belongs to. */
export function registerPageProtocol(): void {
  const privileges = { standard: true, secure: true, supportFetchAPI: true, codeCache: true };
  protocol.registerSchemesAsPrivileged([{ scheme: SCHEME, privileges }]);
}

export function servePages(): void {
  protocol.handle(SCHEME, request => {
    const file = join(folder, decodeURIComponent(new URL(request.url).pathname));
    if (!folder || relative(folder, file).split(sep)[0] === '..') return new Response(null, { status: 404 });
    return net.fetch(pathToFileURL(file).href);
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
