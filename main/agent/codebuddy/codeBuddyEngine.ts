import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import type { AgentRunOptions, EngineRun } from '../engineRun.ts';
import { hideSecrets } from '../localTools/cliDiagnostic.ts';
import type { LocalTools } from '../localTools/localTools.ts';
import { neededEnv } from '../localTools/neededEnv.ts';
import { endTool, startTool, type ToolCommand } from '../localTools/toolCommand.ts';
import { makeTurnFolder } from '../localTools/turnFolders.ts';
import { getTesvoAgentPrompt } from '../prompts/instructions.ts';
import { PLAN_PROMPT } from '../prompts/planPrompt.ts';
import { agentLanguageInstruction, currencyPrompt } from '../prompts/turnPrompts.ts';
import { WRITE_PROMPT } from '../prompts/writePrompt.ts';
import type { ToolServers } from '../toolServers/toolServers.ts';
import { CodeBuddyTurn, type CodeBuddyMessage } from './codeBuddyTurn.ts';
import { workBuddyMcpConfig, writeDocs, writeImages, writePrompt } from './turnFolder.ts';

const KEPT_ERRORS = 3000;
const OWN_VARIABLE = /^CODEBUDDY_|^(?:HTTPS?|ALL|NO)_PROXY$/;

/** A question that begins like an option, or like one of the tool's own commands, would be taken for one. */
const asQuestion = (text: string) =>
  /^\s*\//.test(text) ? `[Question]\n${text}` : text.startsWith('-') ? `\n${text}` : text;

/** The arguments of a turn. The prompt stands last. */
function turnArguments(
  { folder, serverFile }: { folder: string; serverFile: string },
  text: string,
  hasFiles: boolean,
  options: AgentRunOptions,
): string[] {
  const systemPrompt =
    options.systemPrompt ||
    getTesvoAgentPrompt() +
      PLAN_PROMPT +
      WRITE_PROMPT +
      currencyPrompt(options.currency) +
      agentLanguageInstruction(options.language);
  return [
    ['-p', '--output-format', 'stream-json', '--include-partial-messages', '--permission-mode', 'dontAsk'],
    ['--tools', hasFiles ? 'Read' : ''],
    // Two slashes begin the path of a file outside the project.
    hasFiles ? ['--allowedTools', `Read(/${folder}/**)`] : [],
    ['--mcp-config', serverFile, '--strict-mcp-config'],
    // Settings are looked for in the turn's folder alone, which holds none.
    ['--setting-sources', 'project,local', '--max-turns', '1', '--system-prompt', systemPrompt],
    options.model ? ['--model', options.model] : [],
    options.resume ? ['--resume', options.resume] : [],
    asQuestion(text),
  ].flat();
}

/** Runs the agent on CodeBuddy: a process for each turn. */
export class CodeBuddyEngine {
  readonly #tools: LocalTools;
  readonly #toolServers: Pick<ToolServers, 'buildCodexMcpServers'>;
  readonly #temporaryFolder: string;

  constructor(
    tools: LocalTools,
    toolServers: Pick<ToolServers, 'buildCodexMcpServers'>,
    temporaryFolder: string = tmpdir(),
  ) {
    this.#tools = tools;
    this.#toolServers = toolServers;
    this.#temporaryFolder = temporaryFolder;
  }

  readonly runCodeBuddyAgent: EngineRun = async (prompt, abort, emit, options) => {
    const fail = (message: string) => {
      emit({ type: 'error', message });
      emit({ type: 'done', isError: true });
    };
    const { installed, path = 'codebuddy', hint } = this.#tools.detectCodeBuddy();
    if (!installed) return fail(hint ?? 'WorkBuddy is not installed');
    try {
      const folder = await makeTurnFolder('tesvo-codebuddy', this.#temporaryFolder);
      // Their tokens lie apart, since the model reads the files of the turn.
      const serverFolder = await makeTurnFolder('tesvo-codebuddy', this.#temporaryFolder);
      try {
        const files = [
          ...(await writeImages(folder.path, options.images)),
          ...(await writeDocs(folder.path, options.docs)),
        ];
        const servers = options.completion ? { mcpServers: {} } : workBuddyMcpConfig(this.#toolServers, options);
        const serverFile = join(serverFolder.path, 'mcp.json');
        await writeFile(serverFile, JSON.stringify(servers), { mode: 0o600 });
        const asked = await writePrompt(folder.path, prompt);
        const text = files.length > 0 ? `${files.join(' ')}\n\n${asked.text}` : asked.text;
        const hasFiles = files.length > 0 || asked.hasFiles;
        const command = this.#tools.command(
          path,
          turnArguments({ folder: folder.path, serverFile }, text, hasFiles, options),
        );
        if (command.shell) throw new Error(`${path} names no program that could be started`);
        const failure = await this.#run(command, folder.path, abort.signal, emit, options);
        if (failure !== undefined) fail(failure);
      } finally {
        await Promise.all([folder.remove(), serverFolder.remove()]);
      }
    } catch (error) {
      fail(String(error));
    }
  };

  /** One process, until the turn is over. Answers why there was no result. */
  #run(
    command: ToolCommand,
    cwd: string,
    signal: AbortSignal,
    emit: (event: AgentEngineEvent) => void,
    options: AgentRunOptions,
  ): Promise<string | undefined> {
    return new Promise(resolve => {
      const turn = new CodeBuddyTurn({ emit, options });
      const stopped = () => {
        if (!turn.ended) emit({ type: 'done', isError: false });
        turn.ended = true;
        resolve(undefined);
      };
      if (signal.aborted) return stopped();
      // The tool hands its environment on to the tool servers.
      const env = neededEnv(this.#tools.localEngineEnv(), name => OWN_VARIABLE.test(name));
      const child = startTool(command, { cwd, env });
      const stop = () => {
        endTool(child);
        stopped();
      };
      const finish = (failure?: string) => {
        signal.removeEventListener('abort', stop);
        resolve(turn.ended ? undefined : failure);
      };
      signal.addEventListener('abort', stop);
      child.stdin.on('error', () => {}).end();

      let complaint = '';
      child.stderr.setEncoding('utf8').on('data', (text: string) => {
        // Twice as much as is shown, so that the cut goes through no secret that is shown.
        complaint = (complaint + text).slice(-2 * KEPT_ERRORS);
      });
      let rest = '';
      child.stdout.setEncoding('utf8').on('data', (text: string) => {
        const lines = (rest + text).split('\n');
        rest = lines.pop()!;
        for (const line of lines) {
          if (turn.ended) return;
          read(turn, line);
          if (turn.ended) finish();
        }
      });
      child.on('error', error => finish(String(error)));
      child.on('close', code => {
        if (!turn.ended) read(turn, rest);
        const said = hideSecrets(complaint).slice(-KEPT_ERRORS).trim();
        finish(said || `CodeBuddy exited with code ${code}`);
      });
    });
  }
}

/** Not every line is a message. One that can't be read is passed over; the turn goes on. */
function read(turn: CodeBuddyTurn, line: string): void {
  if (!line.trimStart().startsWith('{')) return;
  try {
    turn.handleCodeBuddyEvent(JSON.parse(line) as CodeBuddyMessage);
  } catch {
    // The next line may be understood.
  }
}
