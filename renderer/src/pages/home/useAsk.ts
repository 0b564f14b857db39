import { useCallback } from 'react';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import { agentScope } from '#page/app/context/agent/agentScope.ts';

/** Hands a question to the agent, in a tab of its own at the end. */
export function useAsk(): (text: string) => void {
  const { open } = useTabs();
  return useCallback(
    (text: string) => {
      const question = text.trim();
      if (!question) return;
      agentScope.setHandoff({ question });
      open('/agent', { atEnd: true });
    },
    [open],
  );
}
