import type { NamedServer } from '../toolServers/toolServers.ts';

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
const SERVER_TABLES = '[mcp_servers.';

/** A TOML string: what JSON escapes, and the one control character that only TOML forbids. */
export const tomlStr = (text: string): string => JSON.stringify(text).replaceAll('\x7f', String.raw`\u007f`);

export const tomlKey = (key: string): string => (/^[\w-]+$/.test(key) ? key : tomlStr(key));

const entries = (record: Record<string, string>) =>
  Object.entries(record).map(([key, value]) => `${tomlKey(key)} = ${tomlStr(value)}`);

function serverLines(server: NamedServer): string[] {
  const table = SERVER_TABLES + server.name;
  const subTable = (name: string, record: Record<string, string>) =>
    Object.keys(record).length > 0 ? [`${table}.${name}]`, ...entries(record)] : [];
  return 'url' in server
    ? [`${table}]`, `url = ${tomlStr(server.url)}`, ...subTable('http_headers', server.headers), '']
    : [
        `${table}]`,
        `command = ${tomlStr(server.command)}`,
        `args = [${server.args.map(tomlStr).join(', ')}]`,
        ...subTable('env', server.env),
        '',
      ];
}

interface CodexSettings {
  model: string;
  /** Empty: the model's own. */
  effort: string;
  servers: NamedServer[];
  workingFolder: string;
  webSearch: boolean;
  /** The agent may run commands, to read what the user attached. */
  shell: boolean;
}

/** The whole "config.toml" of a run. The tool servers stand last, see `withoutServers`. */
export function buildConfigToml({ model, effort, servers, workingFolder, webSearch, shell }: CodexSettings): string {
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
    '',
    '[tools]',
    `web_search = ${webSearch}`,
    '',
    `[projects.${tomlStr(workingFolder)}]`,
    'trust_level = "trusted"',
    '',
    ...servers.flatMap(serverLines),
  ].join('\n');
}

/** The settings without the tokens that only a run needs. */
export function withoutServers(config: string): string {
  const start = `\n${config}`.indexOf(`\n${SERVER_TABLES}`);
  return start < 0 ? config : config.slice(0, start);
}
