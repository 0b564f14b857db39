import type { ApiRequest } from '#bridge/api.ts';
import { fakeEngine } from '../api/fakeEngine.ts';
import { parseInSteps } from '../api/parseInSteps.ts';

/** What an engine takes at the least. */
const ENGINE_MS = 20;

/**
 * Stands where the host is while the page is measured. Each answer is made up once; the page gets it in pieces, as the
 * host sends them, and reads it anew each time.
 */
export function measuredEngine(
  answerOf: (path: string, body: unknown) => unknown,
  onAnswer?: (request: ApiRequest) => void,
) {
  const answers = new Map<string, string[]>();
  return fakeEngine(
    async request => {
      await new Promise(resolve => void setTimeout(resolve, ENGINE_MS));
      const question = request.path + JSON.stringify(request.body);
      let pieces = answers.get(question);
      if (!pieces) {
        pieces = JSON.stringify({ code: 0, data: answerOf(request.path, request.body) }).match(/.{1,65536}/gs)!;
        answers.set(question, pieces);
      }
      onAnswer?.(request);
      return { data: await parseInSteps(pieces) };
    },
    'local',
    response => response,
  );
}
