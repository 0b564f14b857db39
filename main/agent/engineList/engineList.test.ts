import { expect, test, vi } from 'vitest';
import type { ModelOption } from '#bridge/agent.ts';
import { FakeShell } from '../../testing/fakeShell.ts';
import type { ClaudeModel } from '../claude/claudeEngine.ts';
import { CodeBuddyModels } from '../codebuddy/codeBuddyModels.ts';
import { CodexCatalog } from '../codex/codexCatalog.ts';
import { AgentPrefs } from '../dispatch/agentPrefs.ts';
import { toolHome } from '../localTools/testing/toolHome.ts';
import { ProviderStore } from '../providers/providerStore.ts';
import { ClaudeModels } from './claudeModels.ts';
import { listEngines } from './listEngines.ts';

function start() {
  // Nothing but the home folder is searched there.
  const place = toolHome({ platform: 'win32' });
  const { home, tools } = place;
  const prefs = new AgentPrefs(home);
  // Handed out by reference, so a test signs Claude out by setting loggedIn on it. Only
  // ClaudeModels sees this object; listEngines asks the real tools.
  const claude = { installed: true, loggedIn: true };
  const offered: ClaudeModel[] = [
    { id: 'default', label: 'Default' },
    { id: 'opus', label: 'Opus 9', resolved: 'o-9' },
  ];
  const listClaudeSupportedModels = vi.fn<() => Promise<ClaudeModel[]>>(async () => offered);
  const openModels = () =>
    new ClaudeModels({
      agentFolder: home,
      detectClaude: () => claude,
      listClaudeSupportedModels,
      getDefaults: () => prefs.getDefaults(),
    });
  const claudeModels = openModels();
  const providers = new ProviderStore(home, new FakeShell().secrets);
  const sources = {
    tools,
    claudeModels,
    providers,
    codexCatalog: new CodexCatalog(tools, '1'),
    codeBuddyModels: new CodeBuddyModels(tools),
  };
  return {
    ...place,
    prefs,
    claude,
    listClaudeSupportedModels,
    openModels,
    claudeModels,
    providers,
    list: () => listEngines(sources),
  };
}
/**
 * Writes each model as id=label, so the default with its empty id reads "=Default".
 */
const labels = (models: ModelOption[]) => models.map(({ id, label }) => `${id}=${label}`);

test("Claude's models are asked for once, and kept for the next start", async () => {
  const { claudeModels, openModels, listClaudeSupportedModels } = start();
  expect(labels(claudeModels.buildClaudeModels())).toEqual(['=Default', 'opus=Opus', 'sonnet=Sonnet', 'haiku=Haiku']);
  // Both are true although the tool is asked once: the second call joins the look that the first
  // has begun.
  expect(await Promise.all([claudeModels.refreshClaudeModels(), claudeModels.refreshClaudeModels()])).toEqual([
    true,
    true,
  ]);
  expect(await claudeModels.refreshClaudeModels()).toBe(false);
  expect(listClaudeSupportedModels).toHaveBeenCalledTimes(1);
  // Force gets past the ten minutes and asks again, but the same models come back, so nothing has
  // changed.
  expect(await claudeModels.refreshClaudeModels(true)).toBe(false);
  // A new instance has only the file to go by. The offered "default" was stored under the empty
  // id, so no second default row is added.
  expect(labels(openModels().buildClaudeModels())).toEqual(['=Default', 'opus=Opus 9']);
});

test('a look that fails or finds nothing changes no list', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { claude, claudeModels, listClaudeSupportedModels } = start();
  listClaudeSupportedModels.mockRejectedValueOnce(new Error('No network')).mockResolvedValueOnce([]);
  // The two calls must run one after the other, or they would share one look and the empty answer
  // would stay unused. The second asks without force because a failed look stores no date.
  expect([await claudeModels.refreshClaudeModels(), await claudeModels.refreshClaudeModels()]).toEqual([false, false]);
  // The mock would now offer its two models again, so a catalogue that stays null shows that force
  // does not get past a missing login.
  claude.loggedIn = false;
  expect(await claudeModels.refreshClaudeModels(true)).toBe(false);
  expect(claudeModels.cachedClaudeModels()).toBeNull();
});

test("the user's own Claude models join the list, and the chosen one never leaves it", () => {
  const { file, prefs, claudeModels, openModels } = start();
  file('claude-models.json', '{"fetchedAt":1,"models":[{"id":"opus","label":"Opus"}]}');
  const custom = [
    { id: ' opus ', label: 'Mine' },
    { id: 'x', label: ' ' },
    { id: ' ', label: 'Nothing' },
  ];
  // Cleaned on saving: " opus " loses its spaces and relabels the stored row, "x" takes its id for
  // its blank label, and the entry with a blank id is dropped.
  claudeModels.setClaudeCustomModels(custom);
  prefs.setDefaults({ engine: 'claude', model: 'retired', webSearch: true });
  expect(labels(openModels().buildClaudeModels())).toEqual(['=Default', 'opus=Mine', 'x=x', 'retired=retired']);
  // Valid JSON but no list, so it counts as no entries. The same instance notices it because this
  // file is never kept in memory.
  file('claude-custom-models.json', '{"id":"x"}');
  expect(claudeModels.getClaudeCustomModels()).toEqual([]);
});

test('tools come first, with what they lack; then the providers that have models', () => {
  const { providers, file, list } = start();
  file('bin/codex.exe', '');
  file('.codex/auth.json', '{}');
  const config = { channel: 'openai', region: 'intl', apiKey: 'k' } as const;
  providers.saveProvider({ ...config, presetId: 'glm', name: 'Team', models: ['glm-4.6', 'own'] });
  // Without models there is nothing to choose, so this provider must not appear among the others.
  providers.saveProvider({ ...config, presetId: 'glm', name: 'Empty', models: [] });
  const [claude, codex, codeBuddy, ...others] = list();
  expect(claude).toMatchObject({ id: 'claude', available: false, setup: { canInstall: true }, defaultModel: '' });
  expect(codex).toMatchObject({ available: true, defaultModel: 'gpt-5.5' });
  expect(codex!.setup).toEqual({ installed: true, loggedIn: true, canInstall: false, canLogin: true });
  expect(codeBuddy).toMatchObject({
    logo: 'workbuddy',
    reason: 'WorkBuddy connector is not installed yet',
    defaultModel: 'hy4-preview-f',
  });
  expect(codeBuddy!.models).toHaveLength(17);
  expect(others).toHaveLength(1);
  expect(others[0]).toMatchObject({ label: 'Team', logo: 'glm', available: true, defaultModel: 'glm-4.6' });
  // The channel knows a label for the first id only; the user's own model shows its id.
  expect(labels(others[0]!.models)).toEqual(['glm-4.6=GLM-4.6', 'own=own']);
});
