import { z } from 'zod';
import { push, request, returns } from './table.ts';

export interface LocalEngineStatus {
  phase: 'idle' | 'starting' | 'running' | 'stopping' | 'error';
  /** English text for the phase. */
  message: string;
  /** Where a start has come to, or has ended in phase "error". */
  stage?: 'database' | 'initializing' | 'waiting-lock' | 'api-ready';
  /** Ports on 127.0.0.1, only while running. */
  qanPort?: number;
  postgresPort?: number;
  /** Only in phase "error". */
  error?: string;
}

export interface EngineHealth {
  ok: boolean;
  statusCode?: number;
  body?: string;
  error?: string;
}

export const localEngine = {
  retry: request('local-engine:retry', [], returns()),
  // Whatever isn't the id of a log has an empty log.
  getStartupLogs: request('local-engine:startup-logs', [z.string().optional().catch('')], returns<string>()),
  getStatus: request('local-engine:get-status', [], returns<LocalEngineStatus>()),
  healthCheck: request('local-engine:health-check', [], returns<EngineHealth>()),
  onStatusChanged: push<LocalEngineStatus>('local-engine:status-changed'),
};
