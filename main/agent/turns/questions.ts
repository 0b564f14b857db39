import type { AgentPromptRequest, AgentPromptResponse } from '#bridge/agent.ts';

interface Question {
  runId: string;
  request: AgentPromptRequest;
  answer: (response: AgentPromptResponse) => void;
}

/** What engines have asked the user and wait for. */
export class Questions {
  readonly #waiting = new Map<string, Question>();

  ask(runId: string, request: AgentPromptRequest): Promise<AgentPromptResponse> {
    return new Promise(answer => this.#waiting.set(request.promptId, { runId, request, answer }));
  }

  of(runId: string): AgentPromptRequest[] {
    return [...this.#waiting.values()].filter(question => question.runId === runId).map(({ request }) => request);
  }

  /** An answer to a question that no longer waits is of no use to anybody. */
  respond(promptId: string, response: AgentPromptResponse): void {
    const question = this.#waiting.get(promptId);
    this.#waiting.delete(promptId);
    question?.answer(response);
  }

  clearPromptsForRun(runId: string): void {
    for (const { promptId } of this.of(runId)) this.respond(promptId, { action: 'decline' });
  }
}
