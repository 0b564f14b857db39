import { skillsPrompt } from '../skills/skills.ts';
import { SYSTEM_PROMPT } from './basePrompt.ts';

/** For every engine but Claude's, which reads the skills itself. Changed skills count from the next turn on. */
export const getTesvoAgentPrompt = (): string => SYSTEM_PROMPT + skillsPrompt();
