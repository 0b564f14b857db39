import type { EngineInfo } from '#bridge/agent.ts';

/** What stands for an engine and its model in a line of text. */
export function labelFor(
  engines: readonly EngineInfo[],
  engineId: string,
  modelId: string,
  removedLabel: string,
  defaultLabel: string,
): string {
  const engine = engines.find(({ id }) => id === engineId);
  // Before they are known none has been removed.
  if (!engine) return engines.length > 0 ? removedLabel : '';
  const offered = (id: string) => engine.models.find(model => model.id === id);
  const model = offered(modelId) ?? offered(engine.defaultModel);
  return model ? `${engine.label} · ${model.id ? model.label : defaultLabel}` : engine.label;
}
