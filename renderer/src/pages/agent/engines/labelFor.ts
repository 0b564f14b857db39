import type { EngineInfo } from '#bridge/agent.ts';

/** The model that a conversation runs on, whatever has become of the one that was chosen for it. */
export function modelInUse({ models, defaultModel, keepsModel }: EngineInfo, chosen: string): string {
  const isUsed = models.some(({ id }) => id === chosen) || (chosen && keepsModel);
  return isUsed ? chosen : defaultModel;
}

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
  const used = modelInUse(engine, modelId);
  const listed = engine.models.find(({ id }) => id === used);
  // What an older tool takes as its default isn't known.
  if (!listed && used === engine.defaultModel) return engine.label;
  return `${engine.label} · ${used ? (listed?.label ?? used) : defaultLabel}`;
}
