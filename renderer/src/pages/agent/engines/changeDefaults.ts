import type { AgentDefaults } from '#bridge/agent.ts';

/** Changes only what is given: another view may have changed the rest since this one read it. */
export async function changeDefaults(change: Partial<AgentDefaults>): Promise<AgentDefaults> {
  const { getDefaults, setDefaults } = window.qan.agent.engines;
  const defaults = { ...(await getDefaults()), ...change };
  await setDefaults(defaults);
  return defaults;
}
