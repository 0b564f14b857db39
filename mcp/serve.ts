import type { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';
import type { JSONRPCMessage } from '@modelcontextprotocol/sdk/types.js';

/** Talks over standard input and output, and ends with whoever started the server. */
export async function serve(server: McpServer): Promise<void> {
  process.stdin.once('end', () => process.exit());
  const transport = new StdioServerTransport();
  await server.connect(transport);
  const take = transport.onmessage!;
  transport.onmessage = message => take(withoutBlanks(message));
}

/** Many models name every argument of a tool, with null or an empty text for those that they mean to leave out. */
function withoutBlanks<Message extends JSONRPCMessage>(message: Message): Message {
  const { params } = message as { params?: { arguments?: object } };
  if (!params?.arguments) return message;
  const given = Object.entries(params.arguments).filter(([, value]) => value !== null && value !== '');
  return { ...message, params: { ...params, arguments: Object.fromEntries(given) } };
}
