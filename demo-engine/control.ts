import type { IncomingMessage } from 'node:http';
import { z } from 'zod';
import type { Engine } from './engine.ts';
import { log } from './log.ts';
import type { RequestLog } from './requestLog.ts';
import { createLocalServer, listen } from './server.ts';
import { sql } from './sql.ts';

const userState = z.object({ email: z.string(), state: z.enum(['active', 'inactive', 'disabled', 'password-change']) });

/**
 * The address by which a test steers a running engine and asks what reached it. It exists only when the environment
 * names a port for it.
 *
 * GET, DELETE /requests · POST /expire (access tokens) · POST /revoke (whole sessions) · PUT /user {email, state}
 */
export async function startControl(
  port: number,
  { engine, requestLog }: { engine: Engine; requestLog: RequestLog },
): Promise<() => void> {
  const commands: Record<string, (body: unknown) => unknown> = {
    'GET /requests': () => requestLog.requests,
    'DELETE /requests': () => void requestLog.requests.splice(0),
    'POST /expire': () => engine.database.rows(sql`update sessions set access_until = now()`),
    'POST /revoke': () => engine.database.rows(sql`delete from sessions`),
    'PUT /user': body => {
      const { email, state } = userState.parse(body);
      return engine.database.rows(sql`update users set state = ${state} where lower(email) = lower(${email})`);
    },
  };

  const server = createLocalServer((request, response) => {
    const answer = (status: number, content: unknown) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(content ?? {}));
    const command = commands[`${request.method} ${request.url}`];
    if (!command) return void answer(404, { message: 'No such command' });
    readJson(request)
      .then(command)
      .then(
        result => answer(200, result),
        error => answer(400, { message: String(error) }),
      );
  });
  try {
    await listen(server, port);
    log('WARN', 'control', `listening on 127.0.0.1:${port}`);
  } catch (error) {
    // Several engines of one client get the same port: only the first can be steered.
    log('WARN', 'control', `not available: ${String(error)}`);
  }
  return () => {
    server.close();
    server.closeAllConnections();
  };
}

async function readJson(request: IncomingMessage): Promise<unknown> {
  let text = '';
  for await (const chunk of request) text += String(chunk);
  return text ? JSON.parse(text) : undefined;
}
