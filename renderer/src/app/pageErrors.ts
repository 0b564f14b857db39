type ErrorKind = 'error' | 'unhandledrejection';

const MAX_LENGTH = 4000;

/** Sends a failure that nothing caught to the host's log. Never fails itself. */
export function report(kind: ErrorKind, failure: unknown): void {
  const { stack, message } = (failure ?? {}) as { stack?: string; message?: string };
  const detail = stack || message || String(failure);
  window.qan?.diagnostics?.reportError(`${kind}: ${detail}`.slice(0, MAX_LENGTH));
}

export function reportPageErrors(): void {
  window.addEventListener('error', event => report('error', event.error ?? event.message));
  window.addEventListener('unhandledrejection', event => report('unhandledrejection', event.reason));
}
