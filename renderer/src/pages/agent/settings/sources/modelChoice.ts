import type { AgentDefaults, EngineInfo } from '#bridge/agent.ts';

/** The model that new conversations take from this engine, once it is ready; undefined when they take another engine. */
export function defaultModelOf(engine: EngineInfo, defaults: AgentDefaults | null): string | undefined {
  if (defaults?.engine !== engine.id) return undefined;
  const isOffered = engine.models.some(({ id }) => id === defaults.model);
  // "" means the engine's default. If the engine doesn't list that as an entry, the model behind it is marked.
  return defaults.model || isOffered ? defaults.model : engine.defaultModel;
}

/** The model that an engine's row shows: the one just chosen there, else what is in use, else the engine's own default. */
export function pickedModel(engine: EngineInfo, defaults: AgentDefaults | null, chosen: string | undefined): string {
  const candidates = [chosen, defaultModelOf(engine, defaults), engine.defaultModel];
  const isOffered = (candidate?: string) => engine.models.some(({ id }) => id === candidate);
  return candidates.find(isOffered) ?? engine.models[0]?.id ?? '';
}
