import { statSync } from 'node:fs';
import type { LocalTools } from '../localTools/localTools.ts';
import { toolOutput } from '../localTools/toolCommand.ts';

export const CODEBUDDY_MODELS = [
  'hy4-preview-f',
  'hy3',
  'hy3-x',
  'space-bunny',
  'deepseek-v4.1-flash',
  'glm-5.3',
  'glm-5.3-flash',
  'glm-5.2',
  'glm-5.1',
  'glm-5v-turbo',
  'minimax-m3',
  'minimax-m2.7',
  'kimi-k3-1',
  'kimi-k2.8-preview',
  'kimi-k2.7',
  'kimi-k2.6',
  'deepseek-v4-pro',
];
export const CODEBUDDY_DEFAULT_MODEL = 'hy4-preview-f';

const HELP_TIME_LIMIT = 10_000;

/** The ids that the tool's help names behind its option for the model. */
export function parseCodeBuddyHelp(help: string): string[] {
  const line = help.split('\n').find(text => text.trimStart().startsWith('--model '));
  const ids = /\([^()]*Currently supported:([^()]*)\)/.exec(line ?? '')?.[1] ?? '';
  return ids
    .split(',')
    .map(id => id.trim())
    .filter(Boolean);
}

/** The models that the tool offers. It is asked once for each of its versions, since asking blocks the host. */
export class CodeBuddyModels {
  readonly #tools: LocalTools;
  #known: { key: string; models: string[] } | undefined;

  constructor(tools: LocalTools) {
    this.#tools = tools;
  }

  /** Null when the tool names none. */
  codeBuddyModelsFromCli(path: string | undefined): string[] | null {
    const modified = path && statSync(path, { throwIfNoEntry: false })?.mtimeMs;
    if (!path || !modified) return null;
    const key = `${path}:${modified}`;
    if (this.#known?.key !== key) this.#known = { key, models: this.#ask(path) };
    return this.#known.models.length > 0 ? this.#known.models : null;
  }

  #ask(path: string): string[] {
    try {
      const command = this.#tools.command(path, ['--help']);
      return parseCodeBuddyHelp(toolOutput(command, { env: this.#tools.localEngineEnv(), timeout: HELP_TIME_LIMIT }));
    } catch (error) {
      console.warn(`codebuddy --help failed: ${error instanceof Error ? error.message : String(error)}`);
      return [];
    }
  }
}
