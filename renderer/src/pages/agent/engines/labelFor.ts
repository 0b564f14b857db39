import type { EngineInfo } from '#bridge/agent.ts';

/** What stands for an engine and its model in a line of text. */
export function labelFor(
  engines: readonly EngineInfo[],
  engineId: string,
  modelId: string,
  unavailableSuffix: string,
  defaultLabel: string,
): string {
  const engine = engines.find(({ id }) => id === engineId);
  if (!engine) return engineId + unavailableSuffix;
  const offered = (id: string) => engine.models.find(model => model.id === id);
  const model = offered(modelId) ?? offered(engine.defaultModel);
  return model ? `${engine.label} · ${model.id ? model.label : defaultLabel}` : engine.label;
}
