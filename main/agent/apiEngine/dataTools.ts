import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { dynamicTool, jsonSchema, type ToolSet } from 'ai';
import type { StdioServer } from '../toolServers/toolServers.ts';
import { qanReadResultText } from './qanReadResultText.ts';

/** As long as a run may be silent: the engine may have much to add up. */
const TOOL_LIMIT_MS = 180_000;

export interface DataTools {
  /** What the server says about their use. */
  guide: string;
  tools: ToolSet;
  /** Ends the server, without making anybody wait for it. */
  close(): void;
}

/** Starts the data tool server for one turn. */
export async function startDataTools(
  { command, args, env }: StdioServer,
  exportFolder: string,
  signal: AbortSignal,
): Promise<DataTools> {
  const client = new Client({ name: 'tesvo-api', version: '1.0.0' });
  const transport = new StdioClientTransport({ command, args, env, stderr: 'pipe' });
  transport.stderr?.on('data', (said: Buffer) => console.warn('[agent] data tools:', said.toString().trim()));
  const close = () => void client.close().catch(() => {});
  try {
    await client.connect(transport, { signal });
    const { tools } = await client.listTools(undefined, { signal });
    const offered = tools.map(({ name, description, inputSchema }) => {
      const tool = dynamicTool({
        description: description || name,
        inputSchema: jsonSchema(inputSchema as Parameters<typeof jsonSchema>[0]),
        async execute(input, { abortSignal }) {
          const call = { name, arguments: input as Record<string, unknown> };
          const result = await client.callTool(call, undefined, { signal: abortSignal, timeout: TOOL_LIMIT_MS });
          return qanReadResultText(result, exportFolder);
        },
      });
      return [name, tool] as const;
    });
    return { guide: client.getInstructions() ?? '', tools: Object.fromEntries(offered), close };
  } catch (error) {
    close();
    throw error;
  }
}
