/*
 * Keeps the list of Claude models for the picker in memory and in a JSON file, and merges it with
 * the user's own entries and the chosen default. A refresh asks the tool at most every ten minutes
 * unless forced, and replaces the list only when the answer has models. Building the list never
 * waits for the tool: it takes the last known catalogue, or a fixed fallback. The user's own
 * entries are read from their file each time.
 */
import { join } from 'node:path';
import type { AgentDefaults, ModelOption } from '#bridge/agent.ts';
import { readJson, writeJson } from '../../files.ts';
import type { ClaudeModel } from '../claude/claudeEngine.ts';
import type { CliStatus } from '../localTools/localTools.ts';

/** The least time between two looks at what a tool offers, unless somebody asks for one. */
export const REFRESH_MS = 600_000;

const DEFAULT: ModelOption = { id: '', label: 'Default' };
const CLAUDE_MODELS_FALLBACK: ModelOption[] = [
  DEFAULT,
  { id: 'opus', label: 'Opus' },
  { id: 'sonnet', label: 'Sonnet' },
  { id: 'haiku', label: 'Haiku' },
];

interface Catalogue {
  /** Milliseconds since the epoch. */
  fetchedAt: number;
  models: ModelOption[];
}

interface ClaudeModelsParts {
  agentFolder: string;
  detectClaude: () => CliStatus;
  listClaudeSupportedModels: () => Promise<ClaudeModel[]>;
  getDefaults: () => AgentDefaults;
}

const trimmed = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** Entries with an id, each with a label. */
function options(value: unknown): ModelOption[] {
  const entries = Array.isArray(value) ? (value as (Partial<Record<keyof ModelOption, unknown>> | null)[]) : [];
  return entries.flatMap(entry => {
    const id = trimmed(entry?.id);
    return id ? [{ id, label: trimmed(entry?.label) || id }] : [];
  });
}

/** The models that Claude Code offers, kept from its last answer, with those that the user has added. */
export class ClaudeModels {
  readonly #parts: ClaudeModelsParts;
  readonly #file: string;
  readonly #customFile: string;
  /** Null: there is none. */
  #catalogue: Catalogue | null | undefined;
  /**
   * Set only while a look is under way, so that calls in the meantime share it.
   */
  #refreshing: Promise<boolean> | undefined;

  constructor(parts: ClaudeModelsParts) {
    this.#parts = parts;
    this.#file = join(parts.agentFolder, 'claude-models.json');
    this.#customFile = join(parts.agentFolder, 'claude-custom-models.json');
  }

  buildClaudeModels(): ModelOption[] {
    const cached = this.cachedClaudeModels() ?? CLAUDE_MODELS_FALLBACK;
    // The default has to stand first, so it goes in before the others when the catalogue lacks it.
    // Setting a key that a Map already has keeps its place: an own "opus" labelled "Mine" relabels
    // that row instead of adding one.
    const models = new Map(cached.some(({ id }) => id === '') ? [] : [['', DEFAULT]]);
    for (const model of [...cached, ...this.getClaudeCustomModels()]) models.set(model.id, model);
    const { engine, model } = this.#parts.getDefaults();
    // What the user has chosen never leaves the picker.
    if (engine === 'claude' && !models.has(model)) models.set(model, { id: model, label: model });
    return [...models.values()];
  }

  cachedClaudeModels(): ModelOption[] | null {
    return this.#read()?.models ?? null;
  }

  /** Answers whether the models have changed. */
  refreshClaudeModels(force = false): Promise<boolean> {
    // A call that joins a running look gets that look's answer, whatever its own force says.
    // Failures become false here, so callers need no catch for them.
    this.#refreshing ??= this.#refresh(force)
      .catch((error: unknown) => {
        console.warn(`claude supportedModels failed: ${error instanceof Error ? error.message : String(error)}`);
        return false;
      })
      .finally(() => (this.#refreshing = undefined));
    return this.#refreshing;
  }

  getClaudeCustomModels(): ModelOption[] {
    return options(readJson(this.#customFile));
  }

  setClaudeCustomModels(models: ModelOption[]): void {
    writeJson(this.#customFile, options(models));
  }

  async #refresh(force: boolean): Promise<boolean> {
    const known = this.#read();
    // The absolute difference matters when the clock was set back. With a date one hour ahead, the
    // plain difference of -3,600,000 would count as recent until the clock caught up.
    if (!force && known && Math.abs(Date.now() - known.fetchedAt) < REFRESH_MS) return false;
    const { installed, loggedIn } = this.#parts.detectClaude();
    if (!installed || !loggedIn) return false;
    const listed = await this.#parts.listClaudeSupportedModels();
    // An empty answer leaves the old list and its date alone, so the next call may look again at
    // once.
    if (listed.length === 0) return false;
    const models = listed.map(({ id, label }) => ({ id: id === 'default' ? '' : id, label }));
    this.#catalogue = { fetchedAt: Date.now(), models };
    writeJson(this.#file, this.#catalogue, 2);
    // Compared with what was known before the look. Without an earlier catalogue the right side is
    // undefined, so a first list counts as changed.
    return JSON.stringify(models) !== JSON.stringify(known?.models);
  }

  #read(): Catalogue | null {
    if (this.#catalogue !== undefined) return this.#catalogue;
    const stored = readJson(this.#file) as Partial<Catalogue> | null | undefined;
    const models = Array.isArray(stored?.models) ? stored.models : [];
    // A missing or unreadable date becomes 0, which makes the list old but still usable until the
    // next look. Null is remembered too, so the file is not read again.
    return (this.#catalogue = models.length > 0 ? { fetchedAt: Number(stored?.fetchedAt) || 0, models } : null);
  }
}
