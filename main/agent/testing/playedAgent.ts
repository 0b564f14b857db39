/*
 * Joins the agent's real dispatch, turns and request handlers to a fake shell, and lets a callback
 * stand in for the engine. Requests go from the bridge through the shell to the registered
 * handlers; what the handlers send to the page comes back to the bridge's subscribers. Both ways
 * back are put off with setImmediate, so a caller must wait for results instead of expecting them
 * at once.
 */
import type { AgentEngineEvent } from '#bridge/agent.ts';
import { type Bridge, table } from '#bridge/index.ts';
import { describe, makeBridge } from '#bridge/makeBridge.ts';
import { channelsOf, type Request } from '#bridge/table.ts';
import { startFakeShell } from '../../testing/fakeShell.ts';
import { agentRuntime } from '../agentRuntime.ts';
import { EngineDispatch } from '../dispatch/engineDispatch.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { registerAgentIpc } from '../registerAgentIpc.ts';
import { TurnRunner } from '../turns/turnRunner.ts';
import { scriptedEngines } from './scriptedEngines.ts';

export interface Play {
  prompt: string;
  say: (...texts: string[]) => void;
  tell: (event: AgentEngineEvent) => void;
  options: AgentRunOptions;
  /** Settles when the run is stopped. */
  stopped: Promise<void>;
}

/** A host with all that belongs to the agent, except that the caller plays its engine. The page's bridge leads to it. */
export function startPlayedAgent(play: (play: Play) => void | Promise<void>): Bridge {
  const shell = startFakeShell();
  const runtime = agentRuntime(shell);
  const engines = scriptedEngines({
    async runClaudeAgent(prompt, abort, tell, options) {
      // Listens before the play begins, so that a stop during its first step is noticed.
      const stopped = new Promise<void>(resolve => abort.signal.addEventListener('abort', () => resolve()));
      const say = (...texts: string[]) => texts.forEach(text => tell({ type: 'text-delta', text }));
      // The run lasts as long as the play's promise: a play that awaits `stopped` keeps it open
      // until the abort.
      await play({ prompt, say, tell, options, stopped });
    },
    completeOnce: async () => '[]',
  });
  const dispatch = new EngineDispatch(engines, runtime.providers, runtime.prefs);
  const turns = new TurnRunner({ ...runtime, dispatch, engineAddress: () => undefined });
  registerAgentIpc({ ...runtime, dispatch, turns });

  // As in a shell, everything arrives in its order, and later than it was sent.
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  shell.page.send = (channel, payload) => {
    // Copied at the time of sending, so later changes to the object by its sender do not reach the
    // page.
    const sent = structuredClone(payload);
    setImmediate(() => listeners.get(channel)?.forEach(listener => listener(sent)));
  };
  // The bridge names a channel by its text, while the shell wants the channel's own record.
  const requests = new Map(channelsOf(table).map(channel => [channel.channel, channel as Request]));
  const bridge = makeBridge(describe(table), {
    request: (channel, args) =>
      new Promise((resolve, reject) => {
        // The answer is put off like the events. Otherwise it could overtake an event that the
        // handler sent before it returned.
        shell.ask(requests.get(channel)!, ...args).then(
          answer => setImmediate(resolve, answer),
          (error: unknown) => setImmediate(reject, error),
        );
      }),
    message: () => undefined,
    subscribe(channel, listener) {
      // Being a set, it calls a listener that subscribed twice once, and the first unsubscribing
      // removes it.
      const heard = listeners.get(channel) ?? new Set();
      listeners.set(channel, heard.add(listener));
      return () => void heard.delete(listener);
    },
  });
  return bridge as Bridge;
}
