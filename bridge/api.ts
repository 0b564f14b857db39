import { z } from 'zod';
import { largeRequest, message, returns } from './table.ts';

const apiRequest = z.object({
  method: z.enum(['GET', 'POST', 'PUT', 'DELETE', 'PATCH']),
  /** Engine path with its query string, beginning "/v1/qan/". */
  path: z.string(),
  /** Any JSON value. */
  body: z.unknown().optional(),
  /** Send the workspace's access token. */
  auth: z.boolean().optional(),
  /** Whether the request writes; absent: PUT, DELETE and PATCH do. */
  mutation: z.boolean().optional(),
  headers: z.record(z.string(), z.string()).optional(),
  /** Makes a read cancellable. */
  requestId: z.string().optional(),
});
export type ApiRequest = z.infer<typeof apiRequest>;

export interface ApiResponse {
  /** The engine's HTTP status, or the host's own: 423 read-only, 499 cancelled, 503 unreachable. */
  status: number;
  /** The body parsed as JSON, or its text when it isn't JSON. */
  data: unknown;
}

export const api = {
  request: largeRequest('api:request', [apiRequest], returns<ApiResponse>()),
  cancel: message('api:cancel', [z.string()]),
};
