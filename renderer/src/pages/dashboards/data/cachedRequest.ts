const DEFAULT_TTL_MS = 20_000;

const requests = new Map<string, { answer: Promise<unknown>; expires: number }>();

/**
 * Panels of the same bill share one request, and a saved dashboard doesn't ask for all its bills again: a change of any
 * record makes the views read anew. The key names every input.
 */
export function cachedRequest<Answer>(
  key: string,
  start: () => Promise<Answer>,
  ttl = DEFAULT_TTL_MS,
): Promise<Answer> {
  const known = requests.get(key);
  if (known && Date.now() < known.expires) return known.answer as Promise<Answer>;
  const answer = start();
  const entry = { answer, expires: Date.now() + ttl };
  requests.set(key, entry);
  answer.catch(() => {
    if (requests.get(key) === entry) requests.delete(key);
  });
  return answer;
}
