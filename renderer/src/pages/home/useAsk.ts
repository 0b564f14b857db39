import { useCallback } from 'react';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import { agentScope } from '#page/app/context/agent/agentScope.ts';

/** Hands a question to the agent, in a tab of its own at the end. */
export function useAsk(): (text: string) => void {
  const { open } = useTabs();
  return useCallback(
    (text: string) => {
      const prompt = text.trim();
      if (!prompt) return;
      agentScope.setPrompt(prompt);
      open('/agent', { atEnd: true });
    },
    [open],
  );
}
