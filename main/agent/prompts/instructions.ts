import { skillsPrompt } from '../skills/skills.ts';
import { SYSTEM_PROMPT } from './basePrompt.ts';

/** For the CodeBuddy engine. Switched and edited skills count from the next turn on. */
export const getTesvoAgentPrompt = (): string => SYSTEM_PROMPT + skillsPrompt();

/** For the Codex and API engines. */
export const getCodexInstructions = getTesvoAgentPrompt;
