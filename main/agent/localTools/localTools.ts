import { accessSync, constants, existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { LocalEngineId } from '#bridge/agent.ts';
import { readJson } from '../../files.ts';
import { askLoginShell, readLoginShell } from './loginShell.ts';
import { askTool, toolCommand, toolOutput, type ToolCommand } from './toolCommand.ts';

export interface CliStatus {
  installed: boolean;
  loggedIn: boolean;
  /** The program; absent when nothing was found. */
  path?: string;
  /** Why it can't be used, for the user. */
  hint?: string;
}

export interface LocalToolsOptions {
  /** The host's own environment. */
  env: NodeJS.ProcessEnv;
  /** The user's home folder. */
  home: string;
  /** Where the packages of the program lie: folders that hold a "node_modules", the first that has one wins. */
  packageRoots: string[];
  /** A build that runs from its sources may hide tools, to try what their absence looks like. */
  packaged: boolean;
  platform?: NodeJS.Platform;
  /** A run has met an expired sign-in, or a good one again. */
  onSignInChanged?: () => void;
}

const STATUS_TIME_LIMIT = 3000;

const HINTS: Record<LocalEngineId, { missing: string; expired?: string; signedOut: string }> = {
  claude: {
    missing: 'Claude Code not found: install it to use it here',
    expired: 'Sign-in expired: click "Re-log in" or run claude in a terminal to sign in again',
    signedOut: 'No Claude sign-in found: install claude and run claude to sign in',
  },
  codex: {
    missing: 'Codex not found: install it following the official guide, then refresh',
    expired: 'Sign-in expired: click "Re-log in" or run codex login in a terminal',
    signedOut: 'Installed but not signed in: run codex login in a terminal',
  },
  codebuddy: {
    missing: 'WorkBuddy connector is not installed yet',
    signedOut: 'Sign in to your WorkBuddy account to use your plan and credits',
  },
};

function saysSignedIn(answer: string): boolean {
  try {
    return (JSON.parse(answer) as { loggedIn?: unknown } | null)?.loggedIn === true;
  } catch {
    return false;
  }
}

/**
 * The coding tools that the user has installed and signed in to. Looking for them may run the login shell and a tool,
 * so what was found is kept until somebody asks to look again.
 */
export class LocalTools {
  readonly home: string;
  readonly env: NodeJS.ProcessEnv;
  readonly platform: NodeJS.Platform;
  #options: LocalToolsOptions;
  #found = new Map<LocalEngineId, CliStatus>();
  /** Tools whose sign-in a run reported expired, whatever their own files say. */
  #expired = new Set<LocalEngineId>();
  #shellEnv: Record<string, string> | undefined;
  #looking: Promise<boolean> | undefined;

  constructor(options: LocalToolsOptions) {
    this.#options = options;
    this.env = options.env;
    this.home = options.home;
    this.platform = options.platform ?? process.platform;
  }

  loginShellEnv(): Record<string, string> {
    return (this.#shellEnv ??= this.platform === 'win32' ? {} : readLoginShell(this.env));
  }

  loginShellPath(): string {
    return this.loginShellEnv().PATH ?? '';
  }

  /** The environment of every process of a tool. */
  localEngineEnv(): Record<string, string | undefined> {
    const folders = [...this.#split(this.loginShellPath()), ...this.#split(this.env.PATH), ...this.extraDirs()];
    return { ...this.loginShellEnv(), ...this.env, PATH: [...new Set(folders)].join(this.#delimiter) };
  }

  /** Where tools are installed that no PATH may name. */
  extraDirs(): string[] {
    const { env, home } = this;
    if (this.platform === 'win32') {
      return [
        join(env.APPDATA || join(home, 'AppData', 'Roaming'), 'npm'),
        join(env.LOCALAPPDATA || join(home, 'AppData', 'Local'), 'Programs'),
      ];
    }
    const own = ['.local/bin', '.npm-global/bin', '.bun/bin', '.volta/bin'].map(folder => join(home, folder));
    return ['/opt/homebrew/bin', '/usr/local/bin', '/usr/bin', ...own];
  }

  isExecutable(file: string): boolean {
    try {
      if (this.platform !== 'win32') accessSync(file, constants.X_OK);
      return statSync(file).isFile();
    } catch {
      return false;
    }
  }

  findExecutable(name: string): string | undefined {
    if (this.#isHidden(name === 'cbc' ? 'codebuddy' : name)) return undefined;
    const folders = new Set([
      ...this.#split(this.env.PATH),
      ...this.#split(this.loginShellPath()),
      ...this.extraDirs(),
    ]);
    const extensions =
      this.platform === 'win32' ? (this.env.PATHEXT || '.COM;.EXE;.BAT;.CMD').toLowerCase().split(';') : [''];
    for (const folder of folders) {
      for (const extension of extensions) {
        const file = join(folder, name + extension);
        if (this.isExecutable(file)) return file;
      }
    }
    return undefined;
  }

  /** The Claude Code program that comes with Anthropic's library. */
  bundledClaudePath(): string | undefined {
    if (this.#isHidden('claude')) return undefined;
    const library = join('node_modules', '@anthropic-ai', 'claude-agent-sdk');
    const program = join(
      `claude-agent-sdk-${this.platform}-${process.arch}`,
      this.platform === 'win32' ? 'claude.exe' : 'claude',
    );
    return this.#options.packageRoots
      .flatMap(root => [
        join(root, library, 'node_modules', '@anthropic-ai', program),
        join(root, library, '..', program),
      ])
      .find(file => existsSync(file));
  }

  detectClaude(): CliStatus {
    return this.#detect(
      'claude',
      () => this.claudeExecutable(),
      path => path !== undefined && this.#isClaudeSignedIn(path),
    );
  }

  claudeExecutable(): string | undefined {
    return this.bundledClaudePath() ?? this.#named('QAN_CLAUDE_PATH') ?? this.findExecutable('claude');
  }

  detectCodex(): CliStatus {
    return this.#detect(
      'codex',
      () => this.codexExecutable(),
      () => existsSync(join(this.home, '.codex', 'auth.json')),
    );
  }

  codexExecutable(): string | undefined {
    return this.#named('QAN_CODEX_PATH') ?? this.findExecutable('codex');
  }

  detectCodeBuddy(): CliStatus {
    return this.#detect(
      'codebuddy',
      () => this.#named('QAN_CODEBUDDY_PATH') ?? this.findExecutable('codebuddy') ?? this.findExecutable('cbc'),
      path => path !== undefined && this.#isCodeBuddySignedIn(),
    );
  }

  detect(id: LocalEngineId): CliStatus {
    switch (id) {
      case 'claude':
        return this.detectClaude();
      case 'codex':
        return this.detectCodex();
      case 'codebuddy':
        return this.detectCodeBuddy();
    }
  }

  markSessionExpired(id: LocalEngineId): void {
    const wasGood = !this.#expired.has(id);
    this.#expired.add(id);
    this.#found.delete(id);
    if (wasGood) this.#options.onSignInChanged?.();
  }

  clearSessionExpired(id: LocalEngineId): void {
    if (!this.#expired.delete(id)) return;
    this.#found.delete(id);
    this.#options.onSignInChanged?.();
  }

  /** Everything is looked for again when it is next asked for. */
  refreshCliDetection(): void {
    this.#found.clear();
    this.#shellEnv = undefined;
  }

  /**
   * Looks for the tools now. Until it ends the host goes on with what it knew. Answers whether anything has changed.
   */
  lookAgain(): Promise<boolean> {
    return (this.#looking ??= this.#look().finally(() => (this.#looking = undefined)));
  }

  /** Looks again after the user has changed something. A look that is already under way may have missed the change. */
  async lookAnew(): Promise<void> {
    await this.#looking;
    await this.lookAgain();
  }

  /** All tools have been looked for, so that asking for one doesn't hold the host. */
  get isKnown(): boolean {
    return (Object.keys(HINTS) as LocalEngineId[]).every(id => this.#found.has(id) || this.#isHidden(id));
  }

  /** Has a single tool looked for anew, without running the login shell again. */
  forget(id: LocalEngineId): void {
    this.#found.delete(id);
  }

  /** How a tool is started with these arguments. */
  command(path: string, args: string[]): ToolCommand {
    return toolCommand(path, args, () => this.findExecutable('node'), this.platform);
  }

  #detect(
    id: LocalEngineId,
    find: () => string | undefined,
    isSignedIn: (path: string | undefined) => boolean,
  ): CliStatus {
    if (this.#isHidden(id)) return { installed: false, loggedIn: false };
    const known = this.#found.get(id);
    if (known) return known;
    const path = find();
    const hints = HINTS[id];
    const expired = hints.expired !== undefined && this.#expired.has(id);
    const loggedIn = !expired && isSignedIn(path);
    const status: CliStatus = { installed: path !== undefined, loggedIn };
    if (path) status.path = path;
    if (!path) status.hint = hints.missing;
    else if (expired) status.hint = hints.expired;
    else if (!loggedIn) status.hint = hints.signedOut;
    this.#found.set(id, status);
    return status;
  }

  /** What takes long comes first: the login shell, and Claude Code, which alone knows whether it is signed in. */
  async #look(): Promise<boolean> {
    this.#shellEnv = this.platform === 'win32' ? {} : await askLoginShell(this.env);
    const path = this.claudeExecutable();
    const answer = path && (await askTool(...this.#claudeStatus(path)).catch(() => ''));
    const before = this.#found;
    this.#found = new Map();
    this.#detect(
      'claude',
      () => path,
      () => saysSignedIn(answer || ''),
    );
    this.detectCodex();
    this.detectCodeBuddy();
    return !isDeepStrictEqual(this.#found, before);
  }

  #claudeStatus(path: string) {
    const command = this.command(path, ['auth', 'status', '--json']);
    return [command, { env: this.localEngineEnv(), timeout: STATUS_TIME_LIMIT }] as const;
  }

  #isClaudeSignedIn(path: string): boolean {
    try {
      return saysSignedIn(toolOutput(...this.#claudeStatus(path)));
    } catch {
      return false;
    }
  }

  #isCodeBuddySignedIn(): boolean {
    const storage = join(this.home, '.codebuddy', 'local_storage');
    try {
      return readdirSync(storage)
        .filter(name => name.endsWith('.info'))
        .map(name => readJson(join(storage, name)))
        .some(
          entries =>
            Array.isArray(entries) &&
            entries.some((entry: { userId?: unknown } | null) => typeof entry?.userId === 'string'),
        );
    } catch {
      return false;
    }
  }

  /** A program that the environment names. */
  #named(variable: string): string | undefined {
    const path = this.env[variable];
    return path && this.isExecutable(path) ? path : undefined;
  }

  #isHidden(name: string): boolean {
    const list = this.env.TESVO_TEST_CLI_MISSING_FILE;
    if (this.#options.packaged || !list) return false;
    try {
      return readFileSync(list, 'utf8')
        .split(/[\s,]+/)
        .includes(name);
    } catch {
      return false;
    }
  }

  get #delimiter(): string {
    return this.platform === 'win32' ? ';' : ':';
  }

  #split(path: string | undefined): string[] {
    return (path ?? '').split(this.#delimiter).filter(Boolean);
  }
}
