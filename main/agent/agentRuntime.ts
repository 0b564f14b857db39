/*
 * Builds the agent's parts in the order in which they need each other. Stores come first, then the
 * tool servers that read from them, then the engines, and last the dispatch and the turns that run
 * on those engines. Parts that share data get the same instance.
 */
import { join } from 'node:path';
import type { DesktopShell } from '#shell/index.ts';
import { resolveTarget } from '../engine/engineTarget.ts';
import { apiEngine } from './apiEngine/apiEngine.ts';
import { ChatStore } from './chats/chatStore.ts';
import { AgentPrefs } from './dispatch/agentPrefs.ts';
import { EngineDispatch } from './dispatch/engineDispatch.ts';
import { localEngines } from './engineList/localEngines.ts';
import { ProviderChecks } from './providers/providerChecks.ts';
import { ProviderStore } from './providers/providerStore.ts';
import { McpServerStore } from './toolServers/mcpServerStore.ts';
import { QanBridge } from './toolServers/qanBridge.ts';
import { exportFolder } from './toolServers/toolServerPaths.ts';
import { ToolServers } from './toolServers/toolServers.ts';
import { TurnRunner } from './turns/turnRunner.ts';

export type AgentRuntime = ReturnType<typeof agentRuntime>;

/** The agent's parts, each given what it needs. Nothing is read or started before its first use. */
export function agentRuntime(shell: DesktopShell) {
  const userData = shell.path('userData');
  const folder = join(userData, 'agent');
  const prefs = new AgentPrefs(folder);
  const chats = new ChatStore(join(userData, 'agent.db'));
  const providers = new ProviderStore(folder, shell.secrets);
  const ownToolServers = new McpServerStore(folder, shell.secrets);
  // A packaged program passes no file here.
  const bridge = new QanBridge({
    developmentFile: shell.info.packaged ? undefined : join(userData, 'qan-bridge.dev.json'),
  });
  const toolServers = new ToolServers(bridge, ownToolServers);
  const api = apiEngine({ toolServers, exportFolder: exportFolder() });
  const local = localEngines({ shell, prefs, providers, toolServers });
  // On equal names the local engine replaces the one for APIs.
  const engines = { ...api, ...local.engines };
  const dispatch = new EngineDispatch(engines, providers, prefs);
  // Given as a function, like the engine's address below, so that the answer is the one at the
  // time of asking.
  const providerChecks = new ProviderChecks(providers, () => prefs.isAiEnabled());
  const turns = new TurnRunner({ chats, prefs, dispatch, engineAddress: () => resolveTarget().baseUrl });
  // The engines in this result are the local ones, from the last spread; the joined list goes to
  // the dispatch alone.
  return { prefs, chats, providers, providerChecks, ownToolServers, bridge, dispatch, turns, ...local };
}
