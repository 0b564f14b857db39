import type { AgentBlock, AgentEngineEvent, AgentPlan, AgentSource, ToolStep } from '#bridge/agent.ts';
import { observedQanSource, observedWebSource } from '../replies/sources.ts';

const THINKING_LENGTH = 65_536;
const warning = (message: string) => `⚠️ ${message}`;

type EventOf<Type extends AgentEngineEvent['type']> = Extract<AgentEngineEvent, { type: Type }>;

/** What an engine has said in one turn so far. */
export class Reply {
  text = '';
  thinking = '';
  thinkingActive = false;
  readonly tools: string[] = [];
  readonly toolSteps: ToolStep[] = [];
  readonly sources: AgentSource[] = [];
  plan: AgentPlan | undefined;
  readonly blocks: AgentBlock[] = [];
  isError = false;
  /** The command-line tool whose sign-in has expired. */
  relogin: 'claude' | 'codex' | undefined;
  tokens = 0;
  costUsd: number | undefined;
  /** The engine has done something else since it last said anything. */
  #hasPaused = false;
  #partId: string | undefined;

  /** Notes an event, and answers what the page is told of it. */
  take(event: AgentEngineEvent): AgentEngineEvent[] {
    if (['thinking-delta', 'tool-call', 'plan', 'block'].includes(event.type)) this.#hasPaused = true;
    switch (event.type) {
      case 'text-delta':
        return [this.#say(event)];
      case 'text-withdrawn':
        this.text = this.text.slice(0, -event.length);
        break;
      case 'thinking-delta':
        return [this.#think(event)];
      case 'tool-call':
        this.#beginTool(event);
        break;
      case 'tool-result':
        this.thinkingActive = false;
        return [...this.#endTool(event), event];
      case 'browse':
        return [...this.#addSource(observedWebSource(event.url)), event];
      case 'plan':
        this.plan = event.plan;
        break;
      case 'block':
        this.blocks.push(event.block);
        break;
      case 'usage':
        this.tokens = event.usage.totalTokens;
        if (typeof event.usage.costUsd === 'number') this.costUsd = event.usage.costUsd;
        break;
      case 'error':
        this.relogin = event.relogin ?? this.relogin;
        this.fail(event.message);
        break;
      case 'done':
        // The page hears of the end once, when the reply has been saved.
        this.isError ||= event.isError;
        return [];
      case 'notice':
      case 'limits':
      case 'prompt':
      case 'source':
        break;
    }
    if (['tool-call', 'block'].includes(event.type)) this.thinkingActive = false;
    return [event];
  }

  /** Adds why the turn failed, once, to what there is. */
  fail(message: string): void {
    this.isError = true;
    if (!this.text) this.text = warning(message);
    else if (!this.text.includes(message)) this.text += `\n\n${warning(message)}`;
  }

  /** What begins after other events is a message of its own: a heading or a table needs its own line. */
  #say(event: EventOf<'text-delta'>): AgentEngineEvent {
    const isApart = this.#hasPaused && /^\S/.test(event.text) && this.text.trim() && !this.text.endsWith('\n\n');
    const text = isApart ? `\n\n${event.text}` : event.text;
    this.text += text;
    this.#hasPaused = false;
    this.thinkingActive = false;
    return { ...event, text };
  }

  /** A new paragraph begins after other events, and where the engine says so. */
  #think({ text, partId, ...event }: EventOf<'thinking-delta'>): AgentEngineEvent {
    const isOtherPart = partId !== undefined && this.#partId !== undefined && partId !== this.#partId;
    const isNew = !this.thinkingActive || isOtherPart;
    const piece = isNew && this.thinking.trim() ? `\n\n${text}` : text;
    if (this.thinking.length < THINKING_LENGTH) this.thinking = (this.thinking + piece).slice(0, THINKING_LENGTH);
    this.thinkingActive = true;
    this.#partId = partId ?? this.#partId;
    return { ...event, text: piece, ...(partId !== undefined && { partId }) };
  }

  #beginTool({ toolName, toolId, input }: EventOf<'tool-call'>): void {
    const id = toolId ?? `tool-${this.toolSteps.length}`;
    const known = this.toolSteps.find(step => step.id === id);
    if (known) {
      known.input = input ?? known.input;
      return;
    }
    this.tools.push(toolName);
    this.toolSteps.push({ id, name: toolName, status: 'running', input });
  }

  #endTool({ toolId, status, output, error }: EventOf<'tool-result'>): AgentEngineEvent[] {
    const step = this.toolSteps.find(({ id }) => id === toolId);
    if (!step) return [];
    Object.assign(step, { status, output, error });
    return status === 'completed' ? this.#addSource(observedQanSource(step.name, step.id, step.input)) : [];
  }

  #addSource(source: AgentSource | null): AgentEngineEvent[] {
    if (!source || this.sources.some(({ id }) => id === source.id)) return [];
    this.sources.push(source);
    return [{ type: 'source', source }];
  }
}
