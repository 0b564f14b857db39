/*
 * Answers the calls on the report channels. Opening and refreshing go straight to the given
 * reports object, and their failures pass through; both kinds of AI notes share one path that
 * picks the default engine, lets a generator question it, and turns every failure into an error
 * value.
 */
import type { AgentDefaults, EngineInfo } from '#bridge/agent.ts';
import { type BillAiNotes, type BillAiResult, reports as channels } from '#bridge/reports.ts';
import { failureText } from '#common/failureText.ts';
import { handle } from '../handle.ts';
import { generatePBillAi, generateUBillAi } from './billAiNotes.ts';
import type { Reports } from './reports.ts';

/** What writes the notes. */
export interface NotesAgent {
  getDefaults: () => AgentDefaults;
  listEngines: () => Pick<EngineInfo, 'id' | 'available'>[];
  completeOnceOn: (
    engineId: string,
    prompt: string,
    systemPrompt: string,
    options: { strict: true; model: string },
  ) => Promise<string>;
}

const NO_ENGINE = 'no-engine';

export function registerReportsIpc(reports: Reports, agent: NotesAgent): void {
  const notes = async (
    generate: typeof generatePBillAi,
    kind: string,
    summary: Record<string, unknown>,
    language: string,
  ): Promise<BillAiResult> => {
    try {
      const { engine, model } = agent.getDefaults();
      // Checked anew on each call, before any prompt is built: a default engine that isn't listed,
      // or is listed as unavailable, ends here with a fixed code instead of a failure's text.
      if (!agent.listEngines().some(({ id, available }) => id === engine && available)) {
        return { ok: false, error: NO_ENGINE };
      }
      // Binds the engine and model read above, so a default that changes meanwhile doesn't split
      // one set of notes between two models.
      const complete = (prompt: string, systemPrompt: string) =>
        agent.completeOnceOn(engine, prompt, systemPrompt, { strict: true, model });
      const ai: BillAiNotes = await generate(summary, complete, language);
      return { ok: true, ai };
    } catch (error) {
      console.warn(`[report] ${kind} AI notes failed`, error);
      return { ok: false, error: failureText(error) };
    }
  };
  handle(channels, {
    open: params => reports.open(params),
    refresh: params => reports.refresh(params),
    pbillAi: (summary, language) => notes(generatePBillAi, 'PBILL', summary, language),
    ubillAi: (summary, language) => notes(generateUBillAi, 'UBILL', summary, language),
  });
}
