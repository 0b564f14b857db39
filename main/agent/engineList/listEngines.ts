/*
 * Builds the page's list of engines afresh on each call, from what the tools, catalogues and saved
 * providers say at that moment. The three local tools have an entry even when they can't run, so
 * the page can show what they lack. Providers follow in their stored order, and only those that
 * can offer a model.
 */
import type { EngineInfo, ModelOption } from '#bridge/agent.ts';
import { CODEBUDDY_DEFAULT_MODEL, CODEBUDDY_MODELS, type CodeBuddyModels } from '../codebuddy/codeBuddyModels.ts';
import type { CodexCatalog } from '../codex/codexCatalog.ts';
import type { CliStatus, LocalTools } from '../localTools/localTools.ts';
import { CLAUDE_USAGE_URL, CODEBUDDY_USAGE_URL } from '../localTools/vendorPages.ts';
import { getChannel, getPreset } from '../providers/providerPresets.ts';
import type { ProviderStore } from '../providers/providerStore.ts';
import type { ClaudeModels } from './claudeModels.ts';

interface EngineSources {
  tools: LocalTools;
  claudeModels: ClaudeModels;
  codexCatalog: CodexCatalog;
  codeBuddyModels: CodeBuddyModels;
  providers: ProviderStore;
}

/**
 * A tool is available only when it is both installed and logged in. An empty hint or a missing
 * usage address adds no key at all, rather than one that is undefined.
 */
const readiness = (status: CliStatus, canInstall: boolean, usageUrl?: string) => ({
  available: status.installed && status.loggedIn,
  ...(status.hint && { reason: status.hint }),
  setup: {
    installed: status.installed,
    loggedIn: status.loggedIn,
    canInstall,
    canLogin: true,
    ...(usageUrl && { usageUrl }),
  },
});

/** Everything that the agent can run on: the tools of this machine first, then the providers that the user has set up. */
export function listEngines({ tools, providers, ...models }: EngineSources): EngineInfo[] {
  // Looked up once, because both the path for the models and the readiness below come from it.
  const codeBuddy = tools.detectCodeBuddy();
  const codeBuddyModels = models.codeBuddyModels.codeBuddyModelsFromCli(codeBuddy.path) ?? CODEBUDDY_MODELS;
  return [
    {
      id: 'claude',
      label: 'Claude Code',
      logo: 'claude',
      ...readiness(tools.detectClaude(), true, CLAUDE_USAGE_URL),
      models: models.claudeModels.buildClaudeModels(),
      defaultModel: '',
    },
    {
      id: 'codex',
      label: 'Codex',
      logo: 'codex',
      ...readiness(tools.detectCodex(), false),
      ...models.codexCatalog.readCodexCatalog(),
    },
    {
      id: 'codebuddy',
      label: 'WorkBuddy',
      logo: 'workbuddy',
      ...readiness(codeBuddy, true, CODEBUDDY_USAGE_URL),
      models: codeBuddyModels.map(id => ({ id, label: id })),
      defaultModel: CODEBUDDY_DEFAULT_MODEL,
    },
    ...providers.listConfiguredProviders().flatMap((provider): EngineInfo[] => {
      const { id, name, presetId, channel: transport, models: ids } = provider;
      const preset = getPreset(presetId);
      const channel = getChannel(presetId, transport);
      // Saved providers may name a preset or channel that is not found; they are skipped instead
      // of failing the whole list. The check for models also ensures that ids[0] below exists.
      if (!preset || !channel || ids.length === 0) return [];
      const offered = ids.map((model): ModelOption => ({
        id: model,
        label: channel.models.find(known => known.id === model)?.label ?? model,
      }));
      // The first saved model is the default: "glm-4.6" for ["glm-4.6", "own"].
      return [{ id, label: name, logo: preset.logo, available: true, models: offered, defaultModel: ids[0]! }];
    }),
  ];
}
