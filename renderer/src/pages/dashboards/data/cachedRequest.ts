import { queryClient } from '#page/api/queryClient.ts';

const DEFAULT_TTL_MS = 20_000;

interface Entry {
  answer: Promise<unknown>;
  expires: number;
}

/**
 * Panels of the same bill share one request, and a saved dashboard doesn't ask for all its bills again: a change of any
 * record makes the views read anew. The key names every input but the user, with whom the page's cache is emptied.
 */
export function cachedRequest<Answer>(
  key: string,
  start: () => Promise<Answer>,
  ttl = DEFAULT_TTL_MS,
): Promise<Answer> {
  const queryKey = ['dashboards', 'request', key];
  const known = queryClient.getQueryData<Entry>(queryKey);
  if (known && performance.now() < known.expires) return known.answer as Promise<Answer>;
  const answer = start();
  queryClient.setQueryData<Entry>(queryKey, { answer, expires: performance.now() + ttl });
  answer.catch(() => {
    if (queryClient.getQueryData<Entry>(queryKey)?.answer === answer) queryClient.removeQueries({ queryKey });
  });
  return answer;
}
