import { resolveTarget } from '../../engine/engineTarget.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import type { McpServerStore } from './mcpServerStore.ts';
import type { QanBridge } from './qanBridge.ts';
import { baseEnv, exportFolder, qanCliPath, qanMcpEntry, scriptEnv, uiMcpEntry } from './toolServerPaths.ts';

interface StdioLaunch {
  command: string;
  args: string[];
  env: Record<string, string>;
}
interface HttpLaunch {
  url: string;
  headers: Record<string, string>;
}
export type StdioServer = { type: 'stdio' } & StdioLaunch;
export type ToolServer = StdioServer | ({ type: 'http' } & HttpLaunch);
export type NamedServer = { name: string } & (StdioLaunch | HttpLaunch);

export type QanMcpConfig = { config: StdioServer; error?: undefined } | { config?: undefined; error: string };
export type CodexMcpServers = { servers: NamedServer[]; error?: undefined } | { servers?: undefined; error: string };

/** Whose bills a run may read, and in which currency it gets the sums of several accounts. */
export type DataAsked = Pick<AgentRunOptions, 'workspaceId' | 'currency'>;

/**
 * The data's server for engines that don't save the files that it makes. Codex would give the model their bytes to read, and
 * Claude Code hides them under a name of its own, among what it deletes after some weeks.
 */
export const savingFiles = (server: StdioServer): StdioServer => ({
  ...server,
  env: { ...server.env, QAN_EXPORT_FOLDER: exportFolder() },
});

/** Says how each engine starts its tool servers. Made anew for every run, since the workspace may have changed. */
export class ToolServers {
  readonly #bridge: QanBridge;
  readonly #own: McpServerStore;

  constructor(bridge: QanBridge, own: McpServerStore) {
    this.#bridge = bridge;
    this.#own = own;
  }

  /** The server that reads the engine's data. */
  buildQanMcpConfig({ workspaceId, currency }: DataAsked = {}): QanMcpConfig {
    const { workspace, error } = resolveTarget(workspaceId);
    if (error) return { error };
    const bridge = this.#bridge.qanBridgeInfo(workspace.id);
    if (!bridge) return { error: 'Qan bridge not ready' };
    const env = {
      ...scriptEnv(),
      QAN_API_URL: bridge.baseUrl,
      QAN_ACCESS_TOKEN: bridge.secret,
      QAN_CLI_PATH: qanCliPath(),
      ...(currency && { QAN_CURRENCY: currency }),
    };
    return { config: { type: 'stdio', command: process.execPath, args: [qanMcpEntry()], env } };
  }

  /** The user's own servers that are switched on, and the patterns that their tools' names match. */
  buildUserMcpServers(): { servers: Record<string, ToolServer>; toolGlobs: string[] } {
    const servers: Record<string, ToolServer> = {};
    const toolGlobs: string[] = [];
    for (const { name, enabled, transport } of this.#own.listMcpConfigs()) {
      const isComplete = transport.kind === 'stdio' ? transport.command : transport.url;
      if (!enabled || !name || !isComplete) continue;
      if (transport.kind === 'stdio') {
        const { command, args, env } = transport;
        servers[name] = { type: 'stdio', command, args, env: { ...baseEnv(), ...env } };
      } else {
        servers[name] = { type: 'http', url: transport.url, headers: transport.headers };
      }
      toolGlobs.push(`mcp__${name}__*`);
    }
    return { servers, toolGlobs };
  }

  /** All servers for the engines that take them as a list. */
  buildCodexMcpServers(asked?: DataAsked): CodexMcpServers {
    const { config, error } = this.buildQanMcpConfig(asked);
    if (!config) return { error };
    const named = ([name, { type: _type, ...server }]: [string, ToolServer]): NamedServer => ({ name, ...server });
    const qan = savingFiles(config);
    const ui: StdioServer = { type: 'stdio', command: process.execPath, args: [uiMcpEntry()], env: scriptEnv() };
    const own = Object.entries(this.buildUserMcpServers().servers);
    return { servers: [named(['qan', qan]), named(['ui', ui]), ...own.map(named)] };
  }
}
