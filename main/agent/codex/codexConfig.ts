/** What Codex would add by itself. */
const OFF_FEATURES = [
  'apps',
  'plugins',
  'remote_plugin',
  'memories',
  'computer_use',
  'browser_use',
  'browser_use_external',
  'in_app_browser',
  'image_generation',
  'hooks',
];

/** A TOML string: what JSON escapes, and the one control character that only TOML forbids. */
export const tomlStr = (text: string): string => JSON.stringify(text).replaceAll('\x7f', String.raw`\u007f`);

interface CodexSettings {
  model: string;
  /** Empty: the model's own. */
  effort: string;
  workingFolder: string;
  webSearch: boolean;
  /** The agent may read files of this machine, and run commands for that: the user has attached some. */
  shell: boolean;
}

/** The whole "config.toml" of a run. */
export function buildConfigToml({ model, effort, workingFolder, webSearch, shell }: CodexSettings): string {
  return [
    `model = ${tomlStr(model)}`,
    'model_reasoning_summary = "auto"',
    ...(effort ? [`model_reasoning_effort = ${tomlStr(effort)}`] : []),
    // Newer versions of Codex read this one, older ones that below.
    `web_search = "${webSearch ? 'live' : 'disabled'}"`,
    '',
    '[features]',
    ...OFF_FEATURES.map(feature => `${feature} = false`),
    `shell_tool = ${shell}`,
    `unified_exec = ${shell}`,
    `view_image = ${shell}`,
    '',
    '[tools]',
    `web_search = ${webSearch}`,
    '',
    `[projects.${tomlStr(workingFolder)}]`,
    'trust_level = "trusted"',
    '',
    // Commands need none of the keys that the user's own environment may hold.
    '[shell_environment_policy]',
    'inherit = "core"',
    '',
  ].join('\n');
}
