import type { EngineToken } from '#bridge/auth.ts';
import { envelopeOf, type Envelope } from '../engine/fetchApi.ts';
import { localHttp } from '../engine/programs/localHttp.ts';

const NO_SUCH_ACCOUNT = 2001;
const ACCOUNT_EXISTS = 2002;

/** An engine that hangs must not hold up whoever waits for the sign-in. */
const ANSWER_WITHIN_MS = 60_000;

/** The engine refused; `code` is its result code. */
export class QanAuthError extends Error {
  readonly code: number | undefined;
  constructor(message: string, code: number | undefined) {
    super(message);
    this.code = code;
  }
}

/** One call to an engine on this machine. */
async function qanRequest(
  port: number,
  method: string,
  path: string,
  body?: unknown,
  accessToken?: string,
): Promise<Envelope> {
  const signal = AbortSignal.timeout(ANSWER_WITHIN_MS);
  const answer = localHttp(port, method, path, { body, accessToken, signal });
  const { status, text } = await answer.catch((error: unknown) => {
    throw signal.aborted ? new Error(`The engine does not answer ${path}`, { cause: error }) : error;
  });
  try {
    return envelopeOf(JSON.parse(text));
  } catch (error) {
    throw new Error(`Non-JSON response (${status}) from ${path}: ${text.slice(0, 200)}`, { cause: error });
  }
}

/** The session in an engine's answer, when it is whole. */
export function tokensOf({ code, data }: Envelope): EngineToken | undefined {
  const { accessToken, refreshToken } = (data ?? {}) as Partial<EngineToken>;
  return !code && accessToken && refreshToken ? { accessToken, refreshToken } : undefined;
}

const refusal = ({ code, error }: Envelope, what: string) =>
  new QanAuthError(error?.message || `${what} failed (code ${code})`, code);

interface SignupSteps {
  /** Before an account is created; it may call that off by failing. */
  onCreating?: () => void;
  onCreated?: () => void;
}

/** Signs in, and creates the account when there is none. */
export async function loginOrSignup(
  port: number,
  email: string,
  password: string,
  { onCreating, onCreated }: SignupSteps = {},
): Promise<EngineToken> {
  const login = () => qanRequest(port, 'PUT', '/v1/qan/login', { email, password });
  const first = await login();
  const tokens = tokensOf(first);
  if (tokens) return tokens;
  if (first.code !== NO_SUCH_ACCOUNT) throw refusal(first, 'Sign-in');

  onCreating?.();
  const signup = await qanRequest(port, 'PUT', '/v1/qan/signup', {
    email,
    password,
    language: 'en',
    fullName: fullNameFromEmail(email),
    corlaUrl: `http://127.0.0.1:${port}`,
  });
  if (signup.code === ACCOUNT_EXISTS) {
    const second = await login();
    const existing = tokensOf(second);
    if (existing) return existing;
    throw refusal(second, 'Sign-in');
  }
  const created = tokensOf(signup);
  if (!created) throw refusal(signup, 'Sign-up');
  onCreated?.();
  return created;
}

/** Whether the engine takes the session, and as this user's. */
export async function sessionIsValid(port: number, { accessToken }: EngineToken, email: string): Promise<boolean> {
  try {
    const { code, data } = await qanRequest(port, 'GET', '/v1/qan/user', undefined, accessToken);
    return !code && (data?.['user'] as { email?: unknown } | undefined)?.email === email;
  } catch {
    return false;
  }
}

/** "mary-jane.doe@example.com" is Mary Jane Doe. */
export function fullNameFromEmail(email: string): string {
  const words = email
    .replace(/@.*$/s, '')
    .replace(/[._-]+/g, ' ')
    .trim();
  return words.replace(/(?<![\p{L}\p{N}_])[\p{L}\p{N}]/gu, letter => letter.toUpperCase()) || 'Desktop User';
}
