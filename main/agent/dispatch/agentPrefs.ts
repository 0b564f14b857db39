import { join } from 'node:path';
import type { AgentDefaults, EngineInfo } from '#bridge/agent.ts';
import { isThere, readJson, writeJson } from '../../files.ts';

const readDefaults = (stored: unknown): AgentDefaults => {
  const { engine, model, webSearch } = (stored ?? {}) as Record<keyof AgentDefaults, unknown>;
  return {
    engine: typeof engine === 'string' && engine ? engine : 'claude',
    model: typeof model === 'string' ? model : '',
    webSearch: webSearch !== false,
  };
};

/** What the user has chosen for the agent as a whole. Read at every use, so that a change counts for the next run. */
export class AgentPrefs {
  readonly #defaultsFile: string;
  readonly #switchFile: string;
  readonly #demoFile: string;

  constructor(agentFolder: string) {
    this.#defaultsFile = join(agentFolder, 'prefs.json');
    this.#switchFile = join(agentFolder, 'ai-enabled.json');
    this.#demoFile = join(agentFolder, 'demo-model-deleted.json');
  }

  getDefaults(): AgentDefaults {
    return readDefaults(readJson(this.#defaultsFile));
  }

  setDefaults(defaults: AgentDefaults): void {
    writeJson(this.#defaultsFile, readDefaults(defaults));
  }

  isDemoModelDeleted(): boolean {
    return isThere(this.#demoFile);
  }

  noteDemoModelDeleted(): void {
    writeJson(this.#demoFile, true);
  }

  /** Nothing reaches a model while AI is off. */
  isAiEnabled(): boolean {
    // Who has switched it off must not find it on because a file broke.
    if (!isThere(this.#switchFile)) return true;
    return (readJson(this.#switchFile) as { enabled?: unknown } | null | undefined)?.enabled === true;
  }

  setAiEnabled(enabled: boolean): void {
    writeJson(this.#switchFile, { enabled });
  }
}

/** The defaults as the page can offer them: engines and models come and go. */
export function offeredDefaults(defaults: AgentDefaults, engines: EngineInfo[]): AgentDefaults {
  const engine = engines.find(({ id }) => id === defaults.engine);
  if (!engine) return { ...defaults, engine: 'claude', model: '' };
  const isUsed = !engine.available || !defaults.model || engine.models.some(({ id }) => id === defaults.model);
  return isUsed ? defaults : { ...defaults, model: engine.defaultModel };
}
