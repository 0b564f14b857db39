/*
 * Carries out the steps by which a user readies a local tool, and answers failures as results that
 * can be shown. What is known of the tools lives in the shared `LocalTools`, which remembers its
 * findings and the marks of expired sign-ins. Methods that judge a sign-in therefore look anew
 * before they detect. Launching a sign-in just opens a terminal; a later recheck or verification
 * finds out whether it worked.
 */
import { basename } from 'node:path';
import type { LocalEngineId } from '#bridge/agent.ts';
import type { PlainResult } from '#bridge/results.ts';
import { signInToCodeBuddy, type DesktopOpeners } from './codeBuddySignIn.ts';
import type { LocalTools } from './localTools.ts';
import { probe } from './probe.ts';
import { terminalPath } from './shellQuote.ts';
import { loginScript, runInTerminal } from './terminals.ts';
import { CLAUDE_USAGE_URL, CODEBUDDY_USAGE_URL, INSTALL_GUIDES } from './vendorPages.ts';

/** The tools whose sign-in can expire in the middle of a run. */
export type ReloginId = 'claude' | 'codex';

/**
 * Anything can be thrown in JavaScript, so what isn't an Error is turned into text.
 */
const failure = (error: unknown): PlainResult => ({
  ok: false,
  error: error instanceof Error ? error.message : String(error),
});

/** What the user does to make a tool ready: install it, sign in, and see whether it works. */
export class EngineSetup {
  #tools: LocalTools;
  #openers: DesktopOpeners;
  #temporaryFolder: string;

  constructor(tools: LocalTools, openers: DesktopOpeners, temporaryFolder: string) {
    this.#tools = tools;
    this.#openers = openers;
    this.#temporaryFolder = temporaryFolder;
  }

  /** What a person types into a terminal to sign in. */
  loginCommand(id: ReloginId): string {
    const tools = this.#tools;
    // Falls back to the tool's name when no path is known, and quotes the word as the platform's
    // terminal needs it.
    const word = (path: string | undefined) => terminalPath(path ?? id, tools.platform);
    if (id === 'codex') return `${word(tools.codexExecutable())} login`;
    // A program found by search goes first; the other lookup is asked when there is none. Claude
    // is started without a subcommand.
    return word(tools.findExecutable('claude') ?? tools.claudeExecutable());
  }

  async launchEngineLogin(id: ReloginId): Promise<PlainResult> {
    try {
      const script = loginScript(this.#temporaryFolder, id);
      const opened = await runInTerminal(this.#tools, this.loginCommand(id), script);
      // Success means that a terminal opened. The failure is a short code, not a sentence.
      return opened ? { ok: true } : { ok: false, error: 'no-terminal' };
    } catch (error) {
      return failure(error);
    }
  }

  /** Looks again after the user has signed in. */
  async recheckEngineLogin(id: ReloginId): Promise<boolean> {
    // A mark left standing would make `detect` answer false whatever sign-in is there, so it goes
    // before the look.
    this.#tools.clearSessionExpired(id);
    await this.#tools.lookAnew();
    return this.#tools.detect(id).loggedIn;
  }

  async installLocalEngine(id: LocalEngineId): Promise<PlainResult> {
    return this.#open(INSTALL_GUIDES[id], id);
  }

  async openLocalEngineUsage(id: LocalEngineId): Promise<PlainResult> {
    // Codex has no entry, so `#open` refuses it by name instead of opening a page.
    return this.#open({ claude: CLAUDE_USAGE_URL, codex: undefined, codebuddy: CODEBUDDY_USAGE_URL }[id], id);
  }

  async loginLocalEngine(id: LocalEngineId): Promise<PlainResult> {
    if (id !== 'codebuddy') return this.launchEngineLogin(id);
    const tools = this.#tools;
    // Looks anew first, so that a tool installed a moment ago is found.
    await tools.lookAnew();
    const { path } = tools.detectCodeBuddy();
    if (!path) return { ok: false, error: 'Install the WorkBuddy connection component first.' };
    try {
      // The `await` matters: without it a rejection would pass by the catch below and reach the
      // caller.
      return await signInToCodeBuddy(tools, path, this.#openers, this.#temporaryFolder);
    } catch (error) {
      // The program's file name says which tool failed without showing its whole folder.
      return { ok: false, error: `${basename(path)}: ${error instanceof Error ? error.message : String(error)}` };
    }
  }

  async verifyLocalEngine(id: LocalEngineId): Promise<PlainResult> {
    const tools = this.#tools;
    // Codex is asked itself. Of the others the user says by this that they have signed in.
    if (id !== 'codex') tools.clearSessionExpired(id);
    await tools.lookAnew();
    // `loggedIn` is what detection found before the tool was started; it decides at the end for
    // tools other than Codex.
    const { path, loggedIn } = tools.detect(id);
    if (!path) return { ok: false, error: 'CLI not found. Install it using the official guide, then refresh.' };
    const env = tools.localEngineEnv();
    // Shows that the program starts at all, so that a broken install isn't taken for a missing
    // sign-in.
    const starts = await probe(tools.command(path, ['--version']), { env });
    if (!starts.ok) return starts;
    if (id === 'codex') {
      // A key in the environment is no sign-in.
      const signedIn = await probe(tools.command(path, ['login', 'status']), { env: { ...env, OPENAI_API_KEY: '' } });
      if (!signedIn.ok) return signedIn;
      // Codex has just confirmed its sign-in, so the mark goes now and stays gone even if the
      // handshake fails.
      tools.clearSessionExpired('codex');
      // Being signed in isn't enough: runs need the app server, so it must answer a first message
      // too.
      return probe(tools.command(path, ['app-server']), { env, handshake: true });
    }
    if (loggedIn) return { ok: true };
    const error = 'CLI starts, but sign-in was not detected. Finish sign-in in the terminal, then verify again.';
    return { ok: false, error };
  }

  async #open(page: string | undefined, id: string): Promise<PlainResult> {
    if (!page) return { ok: false, error: `Unsupported local engine: ${id}` };
    try {
      await this.#openers.openUrl(page);
      return { ok: true };
    } catch (error) {
      return failure(error);
    }
  }
}
