/*
 * Folds what an engine tells about an answer into one plain record per conversation. A run begins
 * empty through startRun or from the host's snapshot through adoptRun, and followRun then takes
 * one event at a time. Nothing is changed in place: each change makes a new object, and an event
 * without effect gives back the same one.
 */
import type { ActiveRunSnapshot, AgentEvent, AgentPromptRequest, ToolStep } from '#bridge/agent.ts';

/** An answer that is being written. */
export interface LiveRun {
  runId: string;
  /** Known where this page asked it. */
  question?: string;
  text: string;
  toolSteps: ToolStep[];
  /** What the agent waits for. */
  prompts: AgentPromptRequest[];
  notice?: string;
  error?: string;
}

/** The runs that go on, by their conversation. */
export type LiveRuns = Readonly<Record<string, LiveRun>>;

export const startRun = (runId: string, question?: string): LiveRun => ({
  runId,
  text: '',
  toolSteps: [],
  prompts: [],
  ...(question !== undefined && { question }),
});

export const adoptRun = ({ runId, text, toolSteps, prompts }: ActiveRunSnapshot): LiveRun => ({
  runId,
  text,
  toolSteps,
  prompts,
});

export function withoutRun(runs: LiveRuns, sessionId: string, runId: string): LiveRuns {
  // A late end of an older run must not remove the newer one that has taken its place in the
  // conversation.
  if (runs[sessionId]?.runId !== runId) return runs;
  return Object.fromEntries(Object.entries(runs).filter(([id]) => id !== sessionId));
}

/** The run after what its engine has just told. */
export function followRun(run: LiveRun, event: AgentEvent): LiveRun {
  if (event.type === 'text-delta') return { ...run, text: run.text + event.text };
  if (event.type === 'notice') return { ...run, notice: event.message };
  if (event.type === 'error') return { ...run, error: event.message };
  if (event.type === 'prompt') return { ...run, prompts: [...run.prompts, event.request] };
  if (event.type === 'tool-call') {
    // Without an id from the engine the count makes one: the third step, by a tool named read,
    // becomes read-2.
    const id = event.toolId ?? `${event.toolName}-${run.toolSteps.length}`;
    const step: ToolStep = { id, name: event.toolName, status: 'running' };
    if (event.input !== undefined) step.input = event.input;
    // A call repeated under a known id moves to the end and starts afresh, without its earlier
    // output.
    return { ...run, toolSteps: [...run.toolSteps.filter(known => known.id !== id), step] };
  }
  if (event.type === 'tool-result') {
    const { toolId, status, output, error } = event;
    // Only what the result brings is spread, so that a missing output doesn't wipe one already
    // there.
    const result = { status, ...(output !== undefined && { output }), ...(error !== undefined && { error }) };
    return { ...run, toolSteps: run.toolSteps.map(step => (step.id === toolId ? { ...step, ...result } : step)) };
  }
  return run;
}
