import type { Bridge } from '#bridge/index.ts';

export interface FakeBridge {
  qan: Bridge;
  /** Every call that isn't a subscription, as "group.method" and its arguments. */
  calls: [method: string, ...args: unknown[]][];
  /** Hands a payload to those who subscribed with the method ("workspace.onChanged"). */
  push: (method: string, payload?: unknown) => void;
}

/**
 * A host that gives the listed answers: a value, or a function of the call's arguments. What isn't listed answers
 * undefined.
 */
export function fakeBridge(answers: Record<string, unknown>, platform = 'linux'): FakeBridge {
  const calls: FakeBridge['calls'] = [];
  const listeners = new Map<string, Set<(payload: unknown) => void>>();

  const call = (method: string, args: unknown[]): unknown => {
    if (/\.on[A-Z]\w*$/.test(method)) {
      const listener = args[0] as (payload: unknown) => void;
      const heard = listeners.get(method) ?? new Set();
      listeners.set(method, heard.add(listener));
      return () => heard.delete(listener);
    }
    calls.push([method, ...args]);
    const answer = answers[method];
    return Promise.resolve(
      typeof answer === 'function' ? (answer as (...given: unknown[]) => unknown)(...args) : answer,
    );
  };
  // Made once each, as in the real bridge: a method that is read again is the same function.
  const made = new Map<string, unknown>();
  const member = (path: string): unknown => {
    if (path === 'platform') return platform;
    if (!made.has(path)) {
      const target = (...args: unknown[]) => call(path, args);
      const get = (_: unknown, name: string | symbol) =>
        typeof name === 'string' ? member(path ? `${path}.${name}` : name) : undefined;
      made.set(path, new Proxy(target, { get }));
    }
    return made.get(path);
  };
  return {
    qan: member('') as Bridge,
    calls,
    push: (method, payload) => listeners.get(method)?.forEach(listener => listener(payload)),
  };
}
