/**
 * Runs each work it is given once the one before has ended, also by a failure. What has different keys runs side by side.
 */
export function oneAfterAnother() {
  const last = new Map<string, Promise<unknown>>();
  return <Result>(work: () => Result | Promise<Result>, key = ''): Promise<Result> => {
    const done = (last.get(key) ?? Promise.resolve()).then(work);
    const ended = done
      .catch(() => {})
      .then(() => {
        if (last.get(key) === ended) last.delete(key);
      });
    last.set(key, ended);
    return done;
  };
}
