// The tool server "ui": plan and proposals for agent tools that can't be given tools within the host. Whoever runs the
// agent reads the arguments of each call and shows them; here they are only checked.
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import type { z } from 'zod';
import { createStructureSchema, governanceTools, structureProblem } from '#common/governanceTools.ts';
import { serve } from './serve.ts';

const server = new McpServer({ name: 'ui', version: '1.0.0' });
for (const [name, tool] of Object.entries<{ description: string; inputSchema: z.ZodObject }>(governanceTools)) {
  const text =
    name === 'update_plan'
      ? 'Plan updated. Carry on, and update the plan as progress changes.'
      : "(Proposal generated and awaiting the user's confirmation. Do not call again, and do not claim anything was saved.)";
  // They show something and change nothing: no agent tool has to ask before it calls them.
  const annotations = { readOnlyHint: true, openWorldHint: false };
  server.registerTool(name, { ...tool, annotations }, input => {
    // Otherwise the model would promise a proposal that nobody sees.
    const problem =
      name === 'propose_create_structure' ? structureProblem(createStructureSchema.parse(input)) : undefined;
    return { content: [{ type: 'text', text: problem ?? text }], isError: problem !== undefined };
  });
}
await serve(server);
