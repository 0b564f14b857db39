import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { AgentFilePayload } from '#bridge/agent.ts';
import type { DataAsked, NamedServer, ToolServers } from '../toolServers/toolServers.ts';

const plainEnding = (text: string) => text.replace(/[^a-z\d]/gi, '');

const write = (folder: string, kind: string, files: AgentFilePayload[], endingOf: (file: AgentFilePayload) => string) =>
  Promise.all(
    files.map(async (file, index) => {
      const path = join(folder, `${kind}-${index}.${endingOf(file)}`);
      await writeFile(path, Buffer.from(file.data, 'base64'), { mode: 0o600 });
      return `@${path}`;
    }),
  );

/** Answers how the prompt refers to the images. */
export const writeImages = (folder: string, images: AgentFilePayload[] = []): Promise<string[]> =>
  write(folder, 'image', images, ({ mediaType }) => plainEnding(mediaType.split('/')[1] ?? '') || 'png');

/** Answers how the prompt refers to the documents. */
export const writeDocs = (folder: string, docs: AgentFilePayload[] = []): Promise<string[]> =>
  write(folder, 'document', docs, ({ name }) => plainEnding(name?.split('.').at(-1) ?? '') || 'pdf');

function record(server: NamedServer): [string, object] {
  if ('url' in server) return [server.name, { type: 'http', url: server.url, headers: server.headers }];
  const { name, command, args, env } = server;
  return [name, { type: 'stdio', command, args, env }];
}

/** The content of "mcp.json". It fails with a text for the user. */
export function workBuddyMcpConfig(
  toolServers: Pick<ToolServers, 'buildCodexMcpServers'>,
  asked: DataAsked,
): { mcpServers: object } {
  const { servers, error } = toolServers.buildCodexMcpServers(asked);
  if (!servers) throw new Error(error);
  return { mcpServers: Object.fromEntries(servers.map(record)) };
}
