const MUTATING_METHODS = new Set(['DELETE', 'PUT', 'PATCH']);

/**
 * Whether a call changes the engine's data. Page and host both go by this: it decides what a read-only workspace
 * refuses, what can't be cancelled, and after what all open views reload.
 */
export function isMutation(request: { method: string; mutation?: boolean | undefined }): boolean {
  return typeof request.mutation === 'boolean' ? request.mutation : MUTATING_METHODS.has(request.method);
}
