// What the tool servers are started with.
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { desktop, userDataPath } from '../../desktop.ts';
import { EXE, platformKey } from '../../engine/programs/engineBinaries.ts';

/** All that a tool server learns of the host's environment. */
export function baseEnv(): Record<string, string> {
  const names = ['PATH', 'HOME', 'LANG', 'LC_ALL', 'TMPDIR'];
  return Object.fromEntries(names.flatMap(name => (process.env[name] ? [[name, process.env[name]]] : [])));
}

/** The environment that lets the host's own program run a script. */
export const scriptEnv = (): Record<string, string> => ({ ...baseEnv(), ELECTRON_RUN_AS_NODE: '1' });

const inApplication = (...parts: string[]) => join(desktop().path('app'), ...parts);
const inResources = (...parts: string[]) => [
  join(desktop().path('resources'), ...parts),
  inApplication('resources', ...parts),
];

/** The first that exists, else the last, so that a failure names a path. */
function firstExisting(paths: (string | undefined)[]): string {
  const given = paths.flatMap(path => path || []);
  return given.find(path => existsSync(path)) ?? given.at(-1) ?? '';
}

/** Where the spreadsheets that the data tools make are saved. */
export const exportFolder = (): string => userDataPath('agent', 'exports');

/** The engine's command-line tool. */
export const qanCliPath = (): string =>
  firstExisting([
    process.env['QAN_CLI_PATH'],
    ...inResources('engine', platformKey, `qan-cli${EXE}`),
    '/usr/local/bin/qan',
    '/opt/homebrew/bin/qan',
  ]);

/** The script of the data tool server. */
export const qanMcpEntry = (): string =>
  firstExisting([
    process.env['QAN_MCP_ENTRY'],
    ...inResources('mcp', 'qan-mcp', 'build', 'index.js'),
    join(dirname(desktop().path('app')), 'qan-mcp', 'build', 'index.js'),
    // A checkout builds it; without that its sources serve.
    inApplication('dist', 'mcp', 'qan-mcp', 'build', 'index.js'),
    inApplication('mcp', 'qanServer.ts'),
  ]);

/** The script of the server with the plan and proposal tools. */
export const uiMcpEntry = (): string =>
  firstExisting([
    process.env['QAN_UI_MCP_ENTRY'],
    ...inResources('mcp', 'ui-mcp-server.js'),
    inApplication('dist', 'mcp', 'ui-mcp-server.js'),
    inApplication('mcp', 'uiServer.ts'),
  ]);
