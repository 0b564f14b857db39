import { once } from 'node:events';
import { linkSync, mkdirSync, rmSync, statSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileSafely } from '../../files.ts';
import { getTesvoAgentPrompt } from '../prompts/instructions.ts';
import { PLAN_PROMPT } from '../prompts/planPrompt.ts';
import { currentTimePrompt } from '../prompts/turnPrompts.ts';
import { WRITE_PROMPT } from '../prompts/writePrompt.ts';
import type { CodexMcpServers, DataAsked, ToolServers } from '../toolServers/toolServers.ts';
import type { CodexCatalog } from './codexCatalog.ts';
import { buildConfigToml } from './codexConfig.ts';

const COMPLETION_INSTRUCTIONS = 'Answer the supplied text directly. Do not use tools or read files.';

interface CodexHomeParts {
  /** The home's own folder. */
  folder: string;
  /** Serves single completions: without tool servers and the agent's instructions. */
  completion: boolean;
  catalog: CodexCatalog;
  toolServers: Pick<ToolServers, 'buildCodexMcpServers'>;
}

interface CodexRunSettings extends DataAsked {
  webSearch: boolean;
  /** The agent may run commands. */
  shell: boolean;
}

/** A run's place in a home. */
export interface CodexStay {
  /** Codex has read the files: the next run may write its own. */
  started: () => void;
  left: () => void;
}

/**
 * A home that Codex is given in place of the user's own. Runs share its files and each writes them anew, so they start
 * one after the other.
 */
export class CodexHome {
  readonly folder: string;
  readonly #parts: CodexHomeParts;
  /** Settles when the latest run has started. */
  #starting: Promise<void> = Promise.resolve();

  constructor(parts: CodexHomeParts) {
    this.#parts = parts;
    this.folder = parts.folder;
  }

  /** Waits until the files may be written, or the run is called off. */
  async enter(signal: AbortSignal): Promise<CodexStay> {
    const { promise, resolve: started } = Promise.withResolvers<void>();
    const before = this.#starting;
    this.#starting = promise;
    await Promise.race([before, signal.aborted || once(signal, 'abort')]);
    return {
      started,
      left: () => void before.then(started),
    };
  }

  /**
   * Writes the files of a run. They name no tool servers: those have tokens with them, and the model may read what lies
   * here.
   */
  prepareCodexHome({ webSearch, shell, ...asked }: CodexRunSettings): CodexMcpServers {
    const { folder, completion, catalog, toolServers } = this.#parts;
    const { servers, error } = completion ? { servers: [] } : toolServers.buildCodexMcpServers(asked);
    if (!servers) return { error };
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const config = buildConfigToml({
      model: catalog.readCodexCatalog().defaultModel,
      effort: catalog.readCodexConfigDefaults().effort,
      workingFolder: folder,
      webSearch,
      shell,
    });
    writeFileSafely(join(folder, 'config.toml'), config, 0o600);
    const instructions = completion
      ? COMPLETION_INSTRUCTIONS
      : getTesvoAgentPrompt() + PLAN_PROMPT + WRITE_PROMPT + currentTimePrompt();
    writeFileSafely(join(folder, 'AGENTS.md'), instructions);
    this.#linkSignIn();
    return { servers };
  }

  /** A link and no copy: Codex renews the sign-in, and one of two copies would soon be worthless. */
  #linkSignIn(): void {
    const own = join(this.#parts.catalog.codexDir(), 'auth.json');
    const link = join(this.folder, 'auth.json');
    try {
      const original = statSync(own, { throwIfNoEntry: false });
      const linked = statSync(link, { throwIfNoEntry: false });
      // A hard link goes on showing the old sign-in when the user makes a new one.
      if (!original || (linked && (linked.ino === original.ino || linked.mtimeMs >= original.mtimeMs))) return;
      rmSync(link, { force: true });
      try {
        symlinkSync(own, link);
      } catch {
        // Windows asks for a privilege that few users have.
        linkSync(own, link);
      }
    } catch (error) {
      console.warn('[agent] Codex gets no sign-in:', error);
    }
  }
}
