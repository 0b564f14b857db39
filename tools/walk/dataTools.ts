/*
 * Starts the product's MCP server as a child process and lets a caller ask it for bills the way
 * the agent would. The child's HTTP requests go to a local bridge, which passes them to the tour's
 * `ask` and wraps what comes back. `bill` turns a subject into one tool call and reads the text of
 * the answer. The bridge has to listen before the child starts, and both run until the returned
 * object is disposed.
 */
import { createServer } from 'node:http';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import type { ApiRequest } from '#bridge/api.ts';
import { isWholeMonths, parsePeriod } from '#common/period.ts';
import { listen } from '#main/testing/listen.ts';
import { clockOf } from '#tests/support/clockOf.ts';
import type { Setting, Tour } from './tour.ts';
import type { Subject } from './subjects.ts';

/** What the agent hears when it asks for a bill. */
interface Heard {
  payment?: number;
  previousPayment?: number;
  noData?: boolean;
  /** What it is told in place of a bill. */
  refusal?: string;
}

export interface DataTools extends AsyncDisposable {
  bill(subject: Subject): Promise<Heard>;
}

/** The agent's own tools for the data of a running product. */
export async function startDataTools({ ask }: Tour, { today, timeZone }: Setting): Promise<DataTools> {
  const bridge = createServer((request, response) => {
    void (async () => {
      const body = await text(request);
      const path = request.url!.replace('/v1/qan/', '');
      // An empty body becomes undefined, since JSON.parse('') would throw. As a function it can be
      // run again, so a request that fails once is sent twice, whatever its method.
      const read = () => ask(request.method as ApiRequest['method'], path, body ? JSON.parse(body) : undefined);
      // Of many questions at once the browser's debugger loses an answer now and then.
      const answer = await read()
        .catch(read)
        .then(
          data => ({ data }),
          ({ message }: Error) => ({ code: 1, error: { message } }),
        );
      response.end(JSON.stringify(answer));
    })();
  });
  const client = new Client({ name: 'walk', version: '1' });
  const args = [
    `--import=data:text/javascript,${encodeURIComponent(clockOf(today))}`,
    join(import.meta.dirname, '..', '..', 'mcp', 'qanServer.ts'),
  ];
  // Awaiting `listen` here gives the child a port that already answers.
  const env = { QAN_API_URL: `http://127.0.0.1:${await listen(bridge)}`, QAN_ACCESS_TOKEN: 'none', TZ: timeZone };
  await client.connect(new StdioClientTransport({ command: process.execPath, args, env }));
  return {
    async bill({ scope, period, currency }) {
      const { start, end } = parsePeriod(period, today);
      // 'domain/a/unit/b' gives both ids, 'domain/a' leaves unitId undefined, and any other path
      // leaves both undefined, so that the scope's kind decides.
      const [, domainId, unitId] = /domain\/([^/?]+)(?:\/unit\/([^/?]+))?/.exec(scope.path) ?? [];
      const whose = unitId
        ? { type: 'unit', id: unitId, domainId }
        : domainId
          ? { type: 'domain', id: domainId }
          : scope.kind === 'all'
            ? { type: 'all' }
            : { type: 'account', id: scope.id };
      // Whole months are asked for as months: a start of 2026-12-01 is sent as 2026-12.
      const span = isWholeMonths(start, end) ? { start: start.slice(0, 7), end: end.slice(0, 7) } : { start, end };
      const asked = { name: 'qan_bills', arguments: { ...whose, ...span, currency } };
      const { content, isError } = await client.callTool(asked, undefined, { timeout: 300_000 });
      const said = (content as { text: string }[])[0]!.text;
      if (isError) return { refusal: said };
      const { total, bills } = JSON.parse(said) as { total?: Heard; bills: Heard[] };
      return total ?? bills[0] ?? {};
    },
    async [Symbol.asyncDispose]() {
      // The child goes first, because its requests need the bridge.
      await client.close();
      bridge.close();
    },
  };
}
