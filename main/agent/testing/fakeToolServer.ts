// A data tool server for tests, run by itself. It answers a call with what its environment holds under ANSWER_ and the
// tool's name, and says nothing at all when told to hang.
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';
import type { CallToolResult } from '@modelcontextprotocol/sdk/types.js';
import { z } from 'zod';

if (process.env['HANGS']) {
  process.stdin.resume();
} else {
  const server = new McpServer({ name: 'qan', version: '1' }, { instructions: 'Look up ids first.' });
  for (const [name = '', answer = ''] of Object.entries(process.env)) {
    if (!name.startsWith('ANSWER_')) continue;
    const result = JSON.parse(answer) as CallToolResult;
    const inputSchema = z.object({ accountId: z.string().optional(), apiKey: z.string().optional() });
    server.registerTool(name.slice('ANSWER_'.length), { inputSchema }, () => result);
  }
  await server.connect(new StdioServerTransport());
}
