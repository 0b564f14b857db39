/*
 * Calls an engine once with callbacks that record what it sends back. Events pass through `emit`
 * into one growing list, while the other callbacks fill `reported`. The caller gets both while the
 * run may still be going on, along with `ended`, which is what the engine returned, and helpers
 * that read the list.
 */
import type { AgentEngineEvent, AgentLimits, AgentUsage } from '#bridge/agent.ts';
import type { AgentRunOptions, EngineRun } from '../../engineRun.ts';

/** One turn on an engine, with everything that it reported. */
export function runEngine(engine: EngineRun, prompt: string, options: Partial<AgentRunOptions> = {}) {
  const abort = new AbortController();
  const events: AgentEngineEvent[] = [];
  const reported = {
    sessions: [] as string[],
    usage: [] as AgentUsage[],
    limits: [] as AgentLimits[],
    servers: [] as { name: string; status: string }[],
  };
  const listeners = new Set<() => void>();
  const emit = (event: AgentEngineEvent) => {
    events.push(event);
    for (const listener of listeners) listener();
  };
  const ended = engine(prompt, abort, emit, {
    model: '',
    language: 'en',
    webSearch: false,
    history: [],
    // The caller's options are spread last, so a callback given there replaces the recorder and
    // `reported` gets nothing from it.
    onSessionId: id => void reported.sessions.push(id),
    onUsage: usage => void reported.usage.push(usage),
    onLimits: limits => void reported.limits.push(limits),
    // Each report replaces the whole list, where the callbacks above append.
    onMcpServers: servers => void (reported.servers = servers),
    requestInput: () => Promise.resolve({ action: 'decline' }),
    ...options,
  });
  const only = <Type extends AgentEngineEvent['type']>(type: Type) =>
    events.filter((event): event is Extract<AgentEngineEvent, { type: Type }> => event.type === type);
  return {
    abort,
    events,
    reported,
    ended,
    only,
    text: () =>
      only('text-delta')
        .map(event => event.text)
        .join(''),
    /** Waits for an event of that type. */
    until: (type: AgentEngineEvent['type']) =>
      new Promise<void>(resolve => {
        // Events already recorded count too, so a late wait resolves at once; without such an
        // event the promise stays pending.
        const look = () => {
          if (only(type).length === 0) return;
          listeners.delete(look);
          resolve();
        };
        listeners.add(look);
        look();
      }),
  };
}
