type Code = number | string | null;
type Answer = {
  ok?: boolean;
  errcode?: Code;
  code?: Code;
  StatusCode?: Code;
  errmsg?: string;
  msg?: string;
} | null;

/**
 * Why a chat robot did not take a message; null when it did. Whoever else answers at its address, a login page for
 * one, took nothing.
 */
export function robotProblem(type: string, { status, text }: { status: number; text: string }): string | null {
  if (type === 'Slack') {
    // Workflows answer in JSON.
    if (status === 200 && (text.trim() === 'ok' || read(text)?.ok === true)) return null;
    if (status !== 200) return isPage(text) ? `HTTP ${status}` : text || `HTTP ${status}`;
    return NO_ROBOT;
  }
  if (status !== 200) return `HTTP ${status}`;
  const answer = read(text);
  // Older robots of Lark know only the last of the three.
  const code = answer?.errcode ?? answer?.code ?? answer?.StatusCode;
  if (code === undefined || code === null) return NO_ROBOT;
  return code === 0 ? null : `${code}: ${answer?.errmsg ?? answer?.msg ?? ''}`.trim();
}

/** Why there was no answer at all. The client itself only says that it failed, or that it gave up. */
export function robotFailure(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  if (error.name === 'TimeoutError') return 'the robot did not answer in time';
  const { message = '', code = '' } = (error.cause ?? {}) as { message?: string; code?: string };
  return message || code || error.message;
}

const NO_ROBOT = 'what answers at this address is no chat robot';

const isPage = (text: string) => text.trimStart().startsWith('<');

function read(text: string): Answer {
  try {
    return JSON.parse(text) as Answer;
  } catch {
    return null;
  }
}
