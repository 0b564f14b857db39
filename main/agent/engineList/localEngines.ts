/*
 * Builds the objects behind the local coding tools once and wires them together. One LocalTools is
 * shared by the engines, the model catalogues and the setup, so they all work from the same
 * detection. The result holds the run and completion functions, the parts that answer the page,
 * and a function that lists the engines. Creation goes from the tools to the engines and then to
 * what depends on them.
 */
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { agent } from '#bridge/agent.ts';
import type { DesktopShell } from '#shell/index.ts';
import { push } from '../../handle.ts';
import { ClaudeEngine } from '../claude/claudeEngine.ts';
import { CodeBuddyEngine } from '../codebuddy/codeBuddyEngine.ts';
import { CodeBuddyModels } from '../codebuddy/codeBuddyModels.ts';
import { CodexCatalog } from '../codex/codexCatalog.ts';
import { CodexEngine } from '../codex/codexEngine.ts';
import type { AgentPrefs } from '../dispatch/agentPrefs.ts';
import { restartLostChats } from '../dispatch/restartLostChats.ts';
import { EngineSetup } from '../localTools/engineSetup.ts';
import { LocalTools } from '../localTools/localTools.ts';
import type { ProviderStore } from '../providers/providerStore.ts';
import type { ToolServers } from '../toolServers/toolServers.ts';
import { ClaudeModels } from './claudeModels.ts';
import { listEngines } from './listEngines.ts';

interface LocalEngineParts {
  shell: DesktopShell;
  prefs: AgentPrefs;
  providers: ProviderStore;
  toolServers: ToolServers;
}

/** The coding tools of this machine as engines of the agent, and what the user does to make them ready. */
export function localEngines({ shell, prefs, providers, toolServers }: LocalEngineParts) {
  const userData = shell.path('userData');
  // ClaudeModels keeps its JSON files in this folder, and the Codex engine is given the same one.
  const agentFolder = join(userData, 'agent');
  const tools = new LocalTools({
    env: process.env,
    home: homedir(),
    packageRoots: [join(shell.path('resources'), 'app.asar.unpacked'), shell.path('app')],
    packaged: shell.info.packaged,
    // A changed sign-in is pushed to the page, which can then ask for the list again.
    onSignInChanged: () => push(agent.onEnginesChanged),
  });
  // Wrapped in functions so that the shell's methods are still called on the shell.
  const openers = { openUrl: (url: string) => shell.openUrl(url), openPath: (path: string) => shell.openPath(path) };

  const claude = new ClaudeEngine(tools, toolServers, userData);
  const claudeModels = new ClaudeModels({
    agentFolder,
    detectClaude: () => tools.detectClaude(),
    // The model list comes through the Claude engine, which therefore has to be created first. It
    // is called only when a refresh gets as far as asking.
    listClaudeSupportedModels: () => claude.listClaudeSupportedModels(),
    getDefaults: () => prefs.getDefaults(),
  });
  const codexCatalog = new CodexCatalog(tools, shell.info.version);
  // The engine shares its catalogue with the list, so models found by a refresh are there for
  // both.
  const codex = new CodexEngine({ tools, toolServers, agentFolder, catalog: codexCatalog });
  const codeBuddyModels = new CodeBuddyModels(tools);
  const codeBuddy = new CodeBuddyEngine(tools, toolServers);

  // Only the chat runs are wrapped to survive a lost conversation. The functions are passed on
  // detached from their engines, so they must not depend on being called as methods.
  return {
    engines: {
      runClaudeAgent: restartLostChats(claude.runClaudeAgent),
      completeOnce: claude.completeOnce,
      runCodexAgent: restartLostChats(codex.runCodexAgent),
      completeOnceCodex: codex.completeOnceCodex,
      runCodeBuddyAgent: restartLostChats(codeBuddy.runCodeBuddyAgent),
    },
    tools,
    engineSetup: new EngineSetup(tools, openers, tmpdir()),
    claudeModels,
    codexCatalog,
    // The inner name is the imported function, not this property, so it does not call itself. It
    // reads its sources on each call, which keeps the list current.
    listEngines: () => listEngines({ tools, claudeModels, codexCatalog, codeBuddyModels, providers }),
  };
}
