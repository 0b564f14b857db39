import type { AgentEngineEvent } from '#bridge/agent.ts';
import { displayToolName, isQanTool } from './toolNames.ts';
import { toolPreview } from './toolPreview.ts';

const ERROR_PREVIEW = 400;

/** Tells of a model's tool calls. Only of those that read the engine's data the user sees what went in and came out. */
export class ToolSteps {
  readonly #emit: (event: AgentEngineEvent) => void;
  readonly #dataCalls = new Set<string>();

  constructor(emit: (event: AgentEngineEvent) => void) {
    this.#emit = emit;
  }

  call(toolId: string, name: string, input: unknown): void {
    const isData = isQanTool(name);
    if (isData) this.#dataCalls.add(toolId);
    const preview = isData ? toolPreview(input) : undefined;
    this.#emit({ type: 'tool-call', toolName: displayToolName(name), toolId, ...(preview && { input: preview }) });
  }

  result(toolId: string, content: unknown, isError = false): void {
    const preview = this.#dataCalls.has(toolId) ? toolPreview(content, isError ? ERROR_PREVIEW : undefined) : undefined;
    this.#emit({
      type: 'tool-result',
      toolId,
      status: isError ? 'failed' : 'completed',
      ...(preview && { [isError ? 'error' : 'output']: preview }),
    });
  }
}
