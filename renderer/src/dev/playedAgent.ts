import type { AgentEngineEvent, AgentPromptRequest, AgentPromptResponse, AgentUsage } from '#bridge/agent.ts';
import type { Bridge } from '#bridge/index.ts';

/** What the played engine is given for one run. */
export interface Play {
  prompt: string;
  say: (...texts: string[]) => void;
  tell: (event: AgentEngineEvent) => void;
  options: {
    onUsage: (usage: AgentUsage) => void;
    requestInput: (request: AgentPromptRequest) => Promise<AgentPromptResponse>;
  };
  /** Settles when the run is stopped. */
  stopped: Promise<void>;
}

// A name that the types don't follow: those of the page know nothing of Node.js.
const HOST: string = '#main/agent/testing/playedAgent.ts';

/** The host's own agent behind a bridge, with an engine that the test plays. For tests that run in Node.js. */
export async function startPlayedAgent(play: (play: Play) => void | Promise<void>): Promise<Bridge> {
  const host = (await import(/* @vite-ignore */ HOST)) as { startPlayedAgent: (run: typeof play) => Bridge };
  return host.startPlayedAgent(play);
}
