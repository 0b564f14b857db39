import { ApiError } from '#page/api/apiRequest.ts';

/** What an engine error tells beyond its message, in the order in which support reads it. Other errors have nothing. */
export function errorDetails(error: unknown): Record<string, unknown> | undefined {
  if (!(error instanceof ApiError)) return undefined;
  const { details } = error;
  const record = {
    code: error.code,
    httpStatus: error.status,
    qanRequestId: error.requestId,
    provider: details?.provider,
    operation: details?.operation,
    providerStatus: details?.status,
    providerCode: details?.providerCode,
    providerMessage: details?.providerMessage,
    providerRequestId: details?.requestId,
  };
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined && value !== ''));
}
