/**
 * Asks the model to show the steps of longer work through `update_plan`. The text opens with an
 * empty line, so that it can follow another prompt directly.
 */
export const PLAN_PROMPT = `

[Visible task plan]
- For a genuinely multi-step request (several data lookups, or distinct stages of analysis) call \`update_plan\` before the work, with a concise title and 2 to 5 concrete steps in the user's language. A simple factual answer has no plan.
- Mark the current step running and finished steps completed, and update the plan as the work goes on. All steps are completed before the final answer.
- Steps stay high-level and user-facing. They never carry private reasoning or speculative claims.`;
