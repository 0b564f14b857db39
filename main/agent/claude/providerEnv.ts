import type { AnthropicOverride } from '../engineRun.ts';
import { neededEnv } from '../localTools/neededEnv.ts';

/** Of the many variables that Claude Code knows, those that lead to no other vendor, address or proxy. */
const HARMLESS = ['CLAUDE_CONFIG_DIR', 'CLAUDE_CODE_GIT_BASH_PATH'];

/** The environment in which Claude Code asks the chosen provider and nobody else. */
export const providerEnv = (
  env: Record<string, string | undefined>,
  { baseUrl, authToken, model }: AnthropicOverride,
): Record<string, string | undefined> => ({
  ...neededEnv(env, name => HARMLESS.includes(name)),
  ANTHROPIC_BASE_URL: baseUrl,
  ANTHROPIC_AUTH_TOKEN: authToken,
  ...(model && { ANTHROPIC_MODEL: model }),
  // Its maker isn't who was chosen.
  CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC: '1',
});
