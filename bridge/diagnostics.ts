import { z } from 'zod';
import { message, request, returns } from './table.ts';

export type DiagnosticsExport = { ok: true; path: string } | { ok: false; canceled?: true; error?: string };

/** Disk use under the user-data folder, in bytes. */
export interface StorageUsage {
  data: number;
  cache: number;
  logs: number;
  other: number;
}

export interface LogPaths {
  /** The host's log folder. */
  app: string;
  /** The local engine's log file. */
  engine: string;
}

export const diagnostics = {
  export: request('diagnostics:export', [z.string().optional().catch('')], returns<DiagnosticsExport>()),
  reportError: message('diagnostics:renderer-error', [z.string()]),
  clearCache: request('diagnostics:clear-cache', [], returns()),
  usage: request('diagnostics:usage', [], returns<StorageUsage>()),
  /** "engine" opens the engine's log folder, anything else the host's. */
  openLogs: request('diagnostics:open-logs', [z.string().optional().catch('')], returns()),
  logPaths: request('diagnostics:log-paths', [], returns<LogPaths>()),
  /** The log lines of one failed request, or of the latest errors; null when there is no log to search. */
  engineErrors: request(
    'diagnostics:engine-errors',
    // What isn't a text is an id of the wrong form, which finds nothing.
    [z.string().optional().catch('?')],
    returns<string | null>(),
  ),
};
