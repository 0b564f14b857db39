import type { ApiRequest as HostRequest, ApiResponse } from '#bridge/api.ts';
import type {} from '#bridge/index.ts';
import { isMutation } from '#common/isMutation.ts';
import { i18n } from '../config/i18n.ts';
import { readAnswer } from './readAnswer.ts';

/** A call as a service makes it. Its path begins "/v1/qan/", and its query is already encoded. */
export type ApiRequest = Omit<HostRequest, 'requestId'>;

/** What the engine answers. No code means success, as 0 does. */
export interface ApiEnvelope<Data = unknown> {
  code?: number;
  data?: Data | null;
  error?: ApiFailure | null;
}

interface ApiFailure {
  message?: string;
  details?: ApiErrorDetails;
  requestId?: string;
}

/** Filled when a cloud provider refused. */
export interface ApiErrorDetails {
  provider?: string;
  operation?: string;
  status?: number;
  providerCode?: string;
  providerMessage?: string;
  requestId?: string;
}

/** Its `detail` is the path of the write. */
export const DATA_CHANGED_EVENT = 'tesvo:data-changed';
export const REMOTE_READONLY_STATUS = 423;

export class ApiError extends Error {
  override readonly name = 'ApiError';
  readonly code: number | undefined;
  readonly status: number;
  readonly details: ApiErrorDetails | undefined;
  /** The engine's own id of the failed request: its log can be searched for it. */
  readonly requestId: string | undefined;
  /**
   * Not the engine's own words: a gateway speaks in its place, or it doesn't know the call, as while it starts. So nothing is
   * told of what was asked for.
   */
  readonly isForeign: boolean;

  constructor(status: number, envelope: ApiEnvelope | undefined, fallback: string) {
    const failure = envelope?.error;
    super(failure?.message || fallback);
    this.isForeign = envelope?.code === undefined && !failure;
    this.code = envelope?.code;
    this.status = status;
    this.details = failure?.details;
    this.requestId = failure?.requestId;
  }
}

export class RemoteReadOnlyError extends Error {
  override readonly name = 'RemoteReadOnlyError';
  readonly readOnly = true;

  constructor() {
    super(i18n.t('common:readonly.blocked'));
  }
}

const cancelled = () => new DOMException('Request cancelled', 'AbortError');

let held: Promise<void> | undefined;

/**
 * Sends nothing more until the answered function is called: the host would send it to another workspace, once that is
 * selected.
 */
export function holdRequests(): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  held = promise;
  return () => {
    held = undefined;
    resolve();
  };
}

/** The page's one way to call the engine. A fired signal ends a read; a write completes, but its answer is dropped. */
export async function apiRequest<Data = unknown>(
  request: ApiRequest,
  signal?: AbortSignal,
): Promise<ApiEnvelope<Data>> {
  if (held) await held;
  if (!signal) return settle<Data>(request, await readAnswer(window.qan.api.request(request)));
  if (signal.aborted) throw cancelled();
  const requestId = crypto.randomUUID();
  const cancel = () => window.qan.api.cancel(requestId);
  signal.addEventListener('abort', cancel, { once: true });
  try {
    const response = await readAnswer(window.qan.api.request({ ...request, requestId }));
    if (signal.aborted) throw cancelled();
    return settle<Data>(request, response);
  } finally {
    signal.removeEventListener('abort', cancel);
  }
}

/** Has all open views read anew what a write has changed. */
export const tellChange = (path: string): void =>
  void window.dispatchEvent(new CustomEvent(DATA_CHANGED_EVENT, { detail: path }));

function settle<Data>(request: ApiRequest, { status, data }: ApiResponse): ApiEnvelope<Data> {
  if (status === REMOTE_READONLY_STATUS) throw new RemoteReadOnlyError();
  // The body of a failure may be any text, which has none of these fields.
  const envelope = data as ApiEnvelope<Data>;
  if (status >= 400) throw new ApiError(status, envelope, `HTTP ${status}`);
  const code = envelope?.code ?? 0;
  if (code !== 0) throw new ApiError(status, envelope, `API error code ${code}`);
  if (isMutation(request)) tellChange(request.path);
  // Whoever looks at the code finds one.
  return { ...envelope, code };
}
