/*
 * Starts a tool once and turns what happens into a single result. Without a handshake the tool
 * must exit with code 0; with one it must answer a first JSON message on stdout, and exiting
 * before that is a failure, even with code 0. Exit, spawn error, time limit and answer all go
 * through `settle`, which also ends the tool.
 */
import type { PlainResult } from '#bridge/results.ts';
import { cliDiagnostic } from './cliDiagnostic.ts';
import { endTool, startTool, type ToolCommand } from './toolCommand.ts';

interface ProbeOptions {
  env: Record<string, string | undefined>;
  /** Milliseconds. */
  timeLimit?: number;
  /** Expects the tool to answer a first message, in place of ending well. */
  handshake?: boolean;
}

const TIME_LIMIT = 10_000;
const MAX_PENDING = 256_000;
const KEPT_ERRORS = 6000;

const HELLO = {
  id: 1,
  method: 'initialize',
  params: { clientInfo: { name: 'tesvo', version: '1.0' }, capabilities: null },
};

/** What a line of the tool says about its start, if anything. */
function decide(line: string): PlainResult | undefined {
  // Lines that aren't JSON or carry another id decide nothing, so a tool may log before it
  // answers.
  try {
    const answer = JSON.parse(line) as { id?: unknown; error?: unknown; result?: unknown } | null;
    if (answer?.id !== HELLO.id) return undefined;
    if (answer.error) return { ok: false, error: 'CLI initialization failed.' };
    // The key alone is enough: {"id":1,"result":null} counts as a good start.
    return 'result' in answer ? { ok: true } : undefined;
  } catch {
    return undefined;
  }
}

/** Starts a tool to see whether it works. */
export function probe(
  command: ToolCommand,
  { env, timeLimit = TIME_LIMIT, handshake = false }: ProbeOptions,
): Promise<PlainResult> {
  return new Promise(resolve => {
    const child = startTool(command, { env });
    const { stdin, stdout, stderr } = child;
    let complaint = '';
    let pending = '';

    const timer = setTimeout(() => settle({ ok: false, error: 'CLI verification timed out.' }), timeLimit);
    // May run again, since ending the tool brings a later 'close'; the promise keeps its first
    // result.
    const settle = (result: PlainResult) => {
      clearTimeout(timer);
      resolve(result);
      endTool(child);
    };

    child.on('error', error => settle({ ok: false, error: cliDiagnostic(error.message) }));
    child.on('close', code => {
      if (code === 0 && !handshake) return settle({ ok: true });
      settle({ ok: false, error: `CLI exited (${code ?? 'signal'}). ${cliDiagnostic(complaint)}`.trim() });
    });
    // A tool that ends early leaves nobody to write to.
    stdin.on('error', () => {});
    stderr.setEncoding('utf8').on('data', (text: string) => (complaint = (complaint + text).slice(-KEPT_ERRORS)));
    stdout.setEncoding('utf8').on('data', (text: string) => {
      // Output is read even without a handshake, as a full pipe could block the tool.
      if (!handshake) return;
      const lines = (pending + text).split('\n');
      // A chunk may stop in mid-line: `{"id":1,` waits here until the rest and its newline arrive.
      pending = lines.pop()!;
      const decision = lines.map(decide).find(Boolean);
      if (decision) settle(decision);
      else if (pending.length > MAX_PENDING) settle({ ok: false, error: 'Invalid CLI handshake response.' });
    });
    if (handshake) stdin.write(`${JSON.stringify(HELLO)}\n`);
    else stdin.end();
  });
}
