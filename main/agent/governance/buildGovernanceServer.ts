/*
 * Offers the plan and proposal tools to the Claude engine over an MCP server in this process,
 * passing the SDK's input to the shared handlers and wrapping their answers as one text block.
 */
import { createSdkMcpServer, tool, type McpSdkServerConfigWithInstance } from '@anthropic-ai/claude-agent-sdk';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import { govTools } from './govTools.ts';

/** The same tools as a tool server within this process, for the Claude engine. */
export function buildGovernanceServer(onEvent: (event: AgentEngineEvent) => void): McpSdkServerConfigWithInstance {
  const tools = govTools(onEvent);
  // The list fixes the sequence of registration, and `as const` keeps the names literal so that
  // they can index `tools`.
  const order = ['propose_create_structure', 'propose_units_from_dimension', 'update_plan'] as const;
  return createSdkMcpServer({
    name: 'gov',
    version: '1.0.0',
    alwaysLoad: true,
    tools: order.map(name => {
      const { description, inputSchema, handler } = tools[name];
      return tool(name, description, inputSchema.shape, input => {
        const { text, isError } = handler(input);
        return Promise.resolve({ content: [{ type: 'text', text }], isError });
      });
    }),
  });
}
