import type { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';

/** Talks over standard input and output, and ends with whoever started the server. */
export async function serve(server: McpServer): Promise<void> {
  process.stdin.once('end', () => process.exit());
  await server.connect(new StdioServerTransport());
}
