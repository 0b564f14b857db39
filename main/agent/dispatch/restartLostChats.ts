import type { AgentRunOptions, EngineRun } from '../engineRun.ts';

/** In the words of the tools that keep the conversations. */
const IS_LOST = /no (?:conversation|rollout|session) found/i;
/** In characters: room for the questions with the longest attached texts. */
const MOST_SAID = 200_000;

/**
 * The question behind the latest of what has been said before it. A message is told whole or not at all: of an attached
 * list without its beginning a model would tell the total.
 */
function afterHistory(prompt: string, history: AgentRunOptions['history']): string {
  const said = history
    .filter(({ content }) => content.trim())
    .map(({ role, content }) => `${role === 'user' ? 'User' : 'You'}: ${content}`);
  let length = 0;
  const tooEarly = said.findLastIndex(message => (length += message.length) > MOST_SAID);
  const latest = said.slice(tooEarly + 1);
  if (tooEarly >= 0) latest.unshift('(What was said and attached earlier is left out.)');
  return said.length > 0 ? `[This conversation so far]\n${latest.join('\n\n')}\n\n[Question]\n${prompt}` : prompt;
}

/**
 * Tools clean up conversations after some weeks, and one that was stopped half-way or left for another engine lacks what
 * the chat shows. Such a chat goes on in a new one, which is told what has been said.
 */
export const restartLostChats =
  (run: EngineRun): EngineRun =>
  async (prompt, abort, onEvent, options) => {
    const { history } = options;
    const anew = () => {
      const filesOf = (kind: 'images' | 'docs') => [
        ...history.flatMap(said => said[kind] ?? []),
        ...(options[kind] ?? []),
      ];
      const files = { images: filesOf('images'), docs: filesOf('docs') };
      return run(afterHistory(prompt, history), abort, onEvent, { ...options, ...files, resume: undefined });
    };
    if (!options.resume) return anew();
    let hasBegun = false;
    let isLost = false;
    await run(
      prompt,
      abort,
      event => {
        isLost ||= !hasBegun && event.type === 'error' && IS_LOST.test(event.message);
        hasBegun = true;
        if (!isLost) onEvent(event);
      },
      options,
    );
    if (isLost) await anew();
  };
