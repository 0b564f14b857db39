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

/** Characters of a prompt that is given as an argument: Windows takes 32,767 for all of them. */
const LONGEST_ARGUMENT = 10_000;
/** As much as the tool reads of a line, and of a file. */
const LINES = /.{1,1900}/gu;
const MOST_LINES = 1900;
const LONGEST_FILE = 16_000;

/** The tool reads the files behind every "@": anybody's name for an account or a tag could name one of the user's own. */
const withoutFiles = (text: string) => text.replace(/(?<!\w)@(?=\S)|@(?=[/\\~."'])/g, '@ ');

/** Answers the prompt, or what refers to the files that hold a long one, with its end as a reminder of what is asked. */
export async function writePrompt(folder: string, prompt: string): Promise<{ text: string; hasFiles: boolean }> {
  if (prompt.length <= LONGEST_ARGUMENT) return { text: withoutFiles(prompt), hasFiles: false };
  const lines = prompt.split('\n').flatMap(line => line.match(LINES) ?? ['']);
  const parts: string[][] = [[]];
  let length = 0;
  for (const line of lines) {
    if (length + line.length > LONGEST_FILE || parts.at(-1)!.length === MOST_LINES) {
      parts.push([]);
      length = 0;
    }
    parts.at(-1)!.push(line);
    length += line.length + 1;
  }
  const files = parts.map(part => ({ mediaType: '', data: Buffer.from(part.join('\n')).toString('base64') }));
  const names = await write(folder, 'question', files, () => 'txt');
  const end = withoutFiles(prompt.slice(-1000));
  return {
    text: `${names.join(' ')}\n\nThese files hold what the user asks, in this order: read all of them, then answer. It ends with:\n\n${end}`,
    hasFiles: true,
  };
}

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
