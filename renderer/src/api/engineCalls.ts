import { apiRequest } from './apiRequest.ts';
import { pause, PAUSE_AFTER_MS } from './parseInSteps.ts';
import { rbacHeaders } from './rbacHeaders.ts';
import { fillEmpty } from '#common/fillEmpty.ts';
import { readAmounts } from '#common/readAmounts.ts';

// The forms that the services' calls take. An access id reads what another user shared under that grant.

export async function read<Data>(path: string, rbacAccessId?: string, signal?: AbortSignal) {
  const answer = await apiRequest<Data>(
    { method: 'GET', path, auth: true, headers: rbacHeaders(rbacAccessId) },
    signal,
  );
  readAmounts(answer?.data);
  return answer;
}

/** An answer in which missing fields have their empty values. */
export async function filled<Answer extends { data?: unknown }>(answer: Promise<Answer>, empty: object) {
  const known = await answer;
  fillEmpty(known?.data, empty);
  return known;
}

/** A read whose question travels in the body. */
export async function query<Data>(path: string, body: unknown, rbacAccessId?: string, signal?: AbortSignal) {
  const headers = rbacHeaders(rbacAccessId);
  const answer = await apiRequest<Data>({ method: 'POST', path, body, auth: true, headers }, signal);
  const began = performance.now();
  readAmounts(answer?.data);
  // Whoever works with a large answer begins when the page has answered its user.
  if (performance.now() - began > PAUSE_AFTER_MS) await pause();
  return answer;
}

/** A POST request that changes something. */
export function write<Data = unknown>(path: string, body?: unknown, rbacAccessId?: string) {
  const headers = rbacHeaders(rbacAccessId);
  return apiRequest<Data>({ method: 'POST', path, body, auth: true, mutation: true, headers });
}

export function put<Data = unknown>(path: string, body: unknown) {
  return apiRequest<Data>({ method: 'PUT', path, body, auth: true });
}

export function remove(path: string, rbacAccessId?: string) {
  return apiRequest({ method: 'DELETE', path, auth: true, headers: rbacHeaders(rbacAccessId) });
}

/** A path with its query; values that are undefined are left out, empty ones are sent. */
export function withQuery(path: string, values: Record<string, string | undefined>): string {
  const given = Object.entries(values).filter((entry): entry is [string, string] => entry[1] !== undefined);
  return given.length ? `${path}?${new URLSearchParams(given)}` : path;
}
