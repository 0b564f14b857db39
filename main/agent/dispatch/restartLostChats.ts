import type { AgentRunOptions, EngineRun } from '../engineRun.ts';

/** In the words of the tools that keep the conversations. */
const IS_LOST = /no (?:conversation|rollout|session) found/i;
const MOST_SAID = 40_000;

/** The question behind the latest of what has been said before it. */
function afterHistory(prompt: string, history: AgentRunOptions['history']): string {
  const said = history
    .filter(({ content }) => content.trim())
    .map(({ role, content }) => `${role === 'user' ? 'User' : 'You'}: ${content}`)
    .join('\n\n')
    .slice(-MOST_SAID);
  return said ? `[This conversation so far]\n${said}\n\n[Question]\n${prompt}` : prompt;
}

/**
 * Tools clean up conversations after some weeks. A chat whose own is gone goes on in a new one, which is told what the
 * chat store still knows; otherwise it could never be continued.
 */
export const restartLostChats =
  (run: EngineRun): EngineRun =>
  async (prompt, abort, onEvent, options) => {
    let hasBegun = false;
    let isLost = false;
    await run(
      prompt,
      abort,
      event => {
        isLost ||= options.resume !== undefined && !hasBegun && event.type === 'error' && IS_LOST.test(event.message);
        hasBegun = true;
        if (!isLost) onEvent(event);
      },
      options,
    );
    if (isLost) await run(afterHistory(prompt, options.history), abort, onEvent, { ...options, resume: undefined });
  };
