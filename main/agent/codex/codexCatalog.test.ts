import { expect, test } from 'vitest';
import { toolHome } from '../localTools/testing/toolHome.ts';
import { buildConfigToml } from './codexConfig.ts';
import { CodexCatalog } from './codexCatalog.ts';

test('the models are those that Codex shows, and the default is the one that the user has set', () => {
  const { tools, file } = toolHome();
  const catalog = new CodexCatalog(tools, '1.0');
  const fallback = { models: [{ id: 'gpt-5.5', label: 'GPT-5.5' }], defaultModel: 'gpt-5.5' };
  expect(catalog.readCodexCatalog()).toEqual(fallback);
  file('.codex/models_cache.json', '{"models":[{"slug":"hidden","visibility":"none"}, null]}');
  expect(catalog.readCodexCatalog()).toEqual(fallback);

  const shown = [
    { slug: 'a', display_name: 'A', visibility: 'list' },
    { slug: 'b', display_name: '', visibility: 'list' },
  ];
  file('.codex/models_cache.json', JSON.stringify({ models: shown }));
  file('.codex/config.toml', '# model = "a"\n  model = "b" # mine\nmodel_reasoning_effort="high"\n');
  expect(catalog.readCodexCatalog()).toEqual({
    models: [
      { id: 'a', label: 'A' },
      { id: 'b', label: 'b' },
    ],
    defaultModel: 'b',
  });
  expect(catalog.readCodexConfigDefaults().effort).toBe('high');
});

test('a refresh lets Codex renew its list in its own folder, once for all who ask', async () => {
  const { tools, file, script, read } = toolHome({ env: { CODEX_HOME: '/elsewhere' } });
  file('.codex/auth.json', '{}');
  const renewed = `{"models":[{"slug":"new","visibility":"list"}]}`;
  script(
    'bin/codex',
    `echo start >> "$HOME/starts"; [ -z "$CODEX_HOME" ] || exit 1
     read -r hello; echo '{"id":1,"result":{}}'; read -r initialized
     read -r list; echo '${renewed}' > "$HOME/.codex/models_cache.json"; echo '{"id":2,"result":{}}'; exec sleep 20`,
  );
  const catalog = new CodexCatalog(tools, '1.0');
  expect(await Promise.all([catalog.refreshCodexModels(), catalog.refreshCodexModels(true)])).toEqual([true, true]);
  expect(catalog.isKnownCodexModel('new')).toBe(true);
  expect(await catalog.refreshCodexModels()).toBe(false);
  expect(await catalog.refreshCodexModels(true)).toBe(false);
  expect(read('starts')).toBe('start\nstart\n');
});

test('a folder of any name is trusted', () => {
  const settings = { model: 'm', effort: 'high', webSearch: false, shell: true };
  expect(buildConfigToml({ ...settings, workingFolder: 'C:\\my "home"\x7f' })).toContain(
    String.raw`[projects."C:\\my \"home\"\u007f"]`,
  );
});
