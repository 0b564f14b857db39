import type { ProviderMessage } from '#bridge/agent.ts';
import { hideSecrets } from '../localTools/cliDiagnostic.ts';
import { LACKS_MODEL } from '../replies/userMessage.ts';
import { MsgError } from './providerMessages.ts';
import { vendorFetch } from './vendorFetch.ts';

const TIMEOUT_MS = 20_000;
const MAX_DETAIL = 400;

/** Sends one request to a vendor. Without any answer it fails with a message for the user. */
export async function send(url: string, headers: Record<string, string>, body?: object): Promise<Response> {
  try {
    return await vendorFetch(url, {
      method: body ? 'POST' : 'GET',
      headers: body ? { 'content-type': 'application/json', ...headers } : headers,
      body: body && JSON.stringify(body),
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
  } catch (error) {
    throw new MsgError(unansweredMessage(error), { cause: error });
  }
}

export function unansweredMessage(error: unknown): ProviderMessage {
  if (error instanceof MsgError) return error.msg;
  const { message, cause } = error as Error;
  if (/abort/i.test(message)) return { code: 'timeout' };
  // The client itself only says that it failed.
  return { code: 'connectFailed', params: { detail: (cause as Error | undefined)?.message || message } };
}

/** Why a vendor refused. Some repeat the key in their answer. */
export async function refusalMessage(response: Response, key: string): Promise<ProviderMessage> {
  const { status } = response;
  const detail = hideSecrets(detailOf((await response.text().catch(() => '')).slice(0, MAX_DETAIL)), key);
  const known: Record<number, string> = { 401: 'httpAuth', 403: 'httpAuth', 404: 'http404', 400: 'http400' };
  const code = LACKS_MODEL.test(detail) ? 'httpPlan' : known[status];
  return { code: code ?? 'httpStatus', params: { status, ...(detail ? { detail } : {}) } };
}

function detailOf(text: string): string {
  try {
    const { error, message } = JSON.parse(text) as { error?: { message?: string } | null; message?: string };
    return error?.message || message || text;
  } catch {
    return '';
  }
}

/** The ids in a vendor's list of models; undefined when the answer is no such list. */
export async function idsIn(response: Response, list: string, id: string): Promise<string[] | undefined> {
  const answer = (await response.json().catch(() => undefined)) as Record<string, unknown> | undefined;
  if (typeof answer !== 'object' || answer === null) return undefined;
  const entries = answer[list];
  if (!Array.isArray(entries)) return [];
  return entries.flatMap((entry: Record<string, unknown> | null) => {
    const value = entry?.[id];
    return typeof value === 'string' && value ? [value] : [];
  });
}
