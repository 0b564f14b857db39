import { request } from 'node:http';

/** What the host asks of an engine is small. */
const MOST_CHARACTERS = 1024 ** 2;

export interface LocalAnswer {
  status: number;
  text: string;
}

/** One exchange with a server on this machine, over a connection of its own. */
export function localHttp(
  port: number,
  method: string,
  path: string,
  options: { body?: unknown; accessToken?: string; signal?: AbortSignal } = {},
): Promise<LocalAnswer> {
  const { body, accessToken, signal } = options;
  return new Promise((resolve, reject) => {
    // Only `undefined` means no body: `null` is sent as the JSON text "null".
    const content = body === undefined ? undefined : JSON.stringify(body);
    const headers = {
      'Content-Type': 'application/json',
      ...(content === undefined ? {} : { 'Content-Length': Buffer.byteLength(content) }),
      ...(accessToken ? { Authorization: `Bearer ${accessToken}` } : {}),
    };
    const exchange = request({ host: '127.0.0.1', port, method, path, headers, signal, agent: false }, answer => {
      let text = '';
      answer.setEncoding('utf8');
      answer.on('data', piece => {
        text += piece;
        // Checked with each piece, so an endless answer is cut off early. Destroying the exchange
        // with an error makes the promise reject.
        if (text.length > MOST_CHARACTERS) exchange.destroy(new Error(`The answer to ${path} is too large`));
      });
      answer.on('error', reject);
      answer.on('end', () => resolve({ status: answer.statusCode ?? 0, text }));
    });
    exchange.on('error', reject);
    exchange.end(content);
  });
}
