/*
 * Runs a turn on a provider's API and turns its stream into events for the user. The data tools
 * start first, if there is a workspace; then the model and its tools take steps until there is an
 * answer, while each part of the stream is translated as it arrives. Failures and gaps in the
 * answer all go through one function that tells at most one error. Whatever happens on the way,
 * the data tools are closed and one done event ends the turn.
 */
import {
  type FinishReason,
  generateText,
  isStepCount,
  RetryError,
  streamText,
  tool,
  type TextStreamPart,
  type ToolSet,
} from 'ai';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import type { AgentRunOptions, ApiConfig } from '../engineRun.ts';
import { govTools } from '../governance/govTools.ts';
import { getTesvoAgentPrompt } from '../prompts/instructions.ts';
import { PLAN_PROMPT } from '../prompts/planPrompt.ts';
import { agentLanguageInstruction, currencyPrompt, currentTimePrompt } from '../prompts/turnPrompts.ts';
import { WRITE_PROMPT } from '../prompts/writePrompt.ts';
import { hideSecrets } from '../localTools/cliDiagnostic.ts';
import { describeError } from '../replies/describeError.ts';
import { isQanTool } from '../replies/toolNames.ts';
import { toolPreview } from '../replies/toolPreview.ts';
import { toUserMessage } from '../replies/userMessage.ts';
import { withoutBills } from '../replies/withoutBills.ts';
import type { ToolServers } from '../toolServers/toolServers.ts';
import { buildModel } from './buildModel.ts';
import { startDataTools, type DataTools } from './dataTools.ts';
import { hideThoughts } from './hideThoughts.ts';
import { turnMessages } from './turnMessages.ts';

/** A step is one call of the model. */
const MAX_STEPS = 24;

const BROKEN_OFF = 'the vendor broke it off';
/** Ends of an answer that aren't the model's own. */
const CUT_OFF: Partial<Record<FinishReason, string>> = {
  length: 'it reached the longest that the model may write',
  'content-filter': "the vendor's filter has stopped it",
  error: BROKEN_OFF,
  interrupted: BROKEN_OFF,
};

type Emit = (event: AgentEngineEvent) => void;

export interface ApiEngineParts {
  toolServers: Pick<ToolServers, 'buildQanMcpConfig'>;
  /** Where spreadsheets from the data tools are saved. */
  exportFolder: string;
}

/** One turn on a provider's API: the model calls the tools here until it has an answer. */
export async function runApiAgent(
  { toolServers, exportFolder }: ApiEngineParts,
  prompt: string,
  { signal }: AbortController,
  emit: Emit,
  options: AgentRunOptions,
): Promise<void> {
  let isError = false;
  // Only the first failure is told. After a cancel nothing is told and isError stays as it is, so
  // a cancelled turn ends as a normal one.
  const fail = (message: string) => {
    // Some vendors repeat the key that they refuse.
    const told = hideSecrets(message, options.apiConfig?.apiKey);
    if (!isError && !signal.aborted) emit({ type: 'error', message: told });
    isError ||= !signal.aborted;
  };
  // Declared outside the try, so that the last block can close it.
  let data: DataTools | undefined;
  /** What the answer lacks. */
  const lacks: string[] = [];
  // Errors end as events: the caller learns of them from emit and not from a rejected promise.
  try {
    if (!options.apiConfig) throw new Error('API provider is not configured');
    // Without a config the turn goes on with the built-in tools, and the reason is kept for the
    // end.
    const { config, error: reason } = toolServers.buildQanMcpConfig(options);
    if (config) {
      data = await startDataTools(config, exportFolder, signal);
      options.onMcpServers([{ name: 'qan', status: 'connected' }]);
    } else lacks.push(withoutBills(reason));
    const { stream, usage } = streamText({
      model: buildModel(options.apiConfig),
      instructions: systemPrompt(data?.guide ?? '', options),
      messages: turnMessages(prompt, options),
      tools: { ...data?.tools, ...governanceTools(emit) },
      stopWhen: isStepCount(MAX_STEPS),
      // In the last step the model may call no more tools, so that it answers with what it has read.
      prepareStep: ({ stepNumber }) => (stepNumber === MAX_STEPS - 1 ? { toolChoice: 'none' } : undefined),
      abortSignal: signal,
      // They arrive in the stream.
      onError: () => {},
    });
    let shown = hideThoughts();
    for await (const part of stream) {
      // Called for every part, also for those that show nothing, such as reasoning, so that a long
      // silence isn't taken for a standstill.
      options.onHiddenWork?.();
      // Each text block may begin with thoughts of its own, so what is remembered of the last one
      // must not carry over.
      if (part.type === 'text-start') shown = hideThoughts();
      if (part.type === 'error') fail(messageOf(part.error));
      if (part.type === 'text-delta') {
        const { text, withdrawn } = shown(part.text);
        // Has to come before the new text, because the length counts back from the end of what is
        // shown. If "abc" was shown and "</think>Yes" arrives, 3 characters are withdrawn and then
        // "Yes" is added.
        if (withdrawn) emit({ type: 'text-withdrawn', length: withdrawn });
        if (text) emit({ type: 'text-delta', text });
      } else for (const event of eventsOf(part)) emit(event);
      // A cut-off answer ends the stream like a complete one; only the finish reason tells them
      // apart.
      if (part.type === 'finish') {
        const reason = CUT_OFF[part.finishReason];
        if (reason) lacks.push(`This answer is cut off: ${reason}.`);
      }
    }
    // Joined into one message, since a second call of fail would not be heard.
    if (lacks.length > 0) fail(lacks.join('\n'));
    const { totalTokens, inputTokens, outputTokens } = await usage;
    // If a vendor gives no total, the parts are added: 120 in and 30 out make 150. A total of 0 is
    // not reported.
    const total = totalTokens ?? (inputTokens ?? 0) + (outputTokens ?? 0);
    if (total) emit({ type: 'usage', usage: { totalTokens: total, inputTokens, outputTokens } });
  } catch (error) {
    // Without API settings the error is the one thrown above, whose text is already meant for the
    // user.
    fail(options.apiConfig ? messageOf(error) : (error as Error).message);
  } finally {
    data?.close();
  }
  emit({ type: 'done', isError });
}

/** A single answer, without tools. */
export async function completeOnceApi(
  prompt: string,
  system: string,
  config: ApiConfig,
  abortSignal: AbortSignal,
): Promise<string> {
  const { text } = await generateText({ model: buildModel(config), instructions: system, prompt, abortSignal });
  // The whole answer goes in as one piece, so nothing was shown before and there is nothing to
  // withdraw. An answer that opens a thought and never closes it comes out empty.
  return hideThoughts()(text).text;
}

function systemPrompt(guide: string, { language, currency }: AgentRunOptions): string {
  // The order is tested. Without a guide its heading is left out too.
  return [
    getTesvoAgentPrompt(),
    PLAN_PROMPT,
    guide && `\n\n[QAN MCP tool workflow]\n${guide}`,
    WRITE_PROMPT,
    currentTimePrompt(),
    currencyPrompt(currency),
    agentLanguageInstruction(language),
  ].join('');
}

function governanceTools(emit: Emit): ToolSet {
  // The model gets the handler's text; what the user sees goes through emit, which the tools hold
  // themselves.
  const tools = Object.entries(govTools(emit)).map(([name, { description, inputSchema, handler }]) => [
    name,
    tool({ description, inputSchema, execute: input => handler(input).text }),
  ]);
  return Object.fromEntries(tools) as ToolSet;
}

/** After several tries the last failure says what is wrong. */
const messageOf = (error: unknown) => toUserMessage(RetryError.isInstance(error) ? error.lastError : error);

/**
 * These tools are told apart by name alone, so a data tool named like this would also vanish from
 * the user's view.
 */
const isGovernance = (name: string) => name === 'update_plan' || name.startsWith('propose_');

/** What the user sees of a part of the stream besides text. Plans and proposals show themselves; reasoning is never shown. */
function eventsOf(part: TextStreamPart<ToolSet>): AgentEngineEvent[] {
  // Comes before the filter below, since failures of plans and proposals need handling too.
  if (part.type === 'tool-error')
    return failureEvents(part.toolName, part.toolCallId, hideSecrets(describeError(part.error)));
  if ((part.type !== 'tool-call' && part.type !== 'tool-result') || isGovernance(part.toolName)) return [];
  const { toolName, toolCallId: toolId } = part;
  // The call and the result of any other tool are still shown, but without their content.
  const preview = (value: unknown) => (isQanTool(toolName) ? toolPreview(value) : undefined);
  return part.type === 'tool-call'
    ? [{ type: 'tool-call', toolName, toolId, input: preview(part.input) }]
    : [{ type: 'tool-result', toolId, status: 'completed', output: preview(part.output) }];
}

function failureEvents(toolName: string, toolId: string, error: string): AgentEngineEvent[] {
  // A plan that fails is passed over in silence for the user.
  if (toolName === 'update_plan') return [];
  if (!isGovernance(toolName)) {
    // The result closes the call that is already on view under the same id; the notice gives the
    // reason.
    return [
      { type: 'tool-result', toolId, status: 'failed', error },
      { type: 'notice', message: `Tool "${toolName}" failed: ${error}` },
    ];
  }
  // No call was shown for a proposal, so there is none to mark as failed and a notice is enough.
  const message = `Couldn't create the proposal (invalid arguments): ${error}. Please rephrase, or say it more simply.`;
  return [{ type: 'notice', message }];
}
