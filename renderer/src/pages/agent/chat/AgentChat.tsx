/*
 * Joins one conversation to the transcript that shows it and the input that asks it. Both children
 * work on the same conversation from `useChat`, and an engine name reported by the transcript
 * opens the login dialog, whose completion has the last answer written again.
 */
import { useState } from 'react';
import { useAiEnabled } from '#page/app/context/useAiEnabled.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ReloginDialog } from '../engines/ReloginDialog.tsx';
import type { AgentChatProps } from './AgentChatProps.ts';
import { AiDisabledState } from './AiDisabledState.tsx';
import { ChatInput } from './ChatInput.tsx';
import { ChatTranscript } from './ChatTranscript.tsx';
import { useChat } from './useChat.ts';
import { useChatReports } from './useChatReports.ts';

/** A conversation with the agent, and the field for the next question. */
export function AgentChat(props: AgentChatProps) {
  const ai = useAiEnabled();
  const chat = useChat(props);
  useChatReports(props, chat.conversation);
  const [reloginEngine, setReloginEngine] = useState<string | null>(null);

  // These returns come after the hooks, since React needs the same hooks in the same order on
  // every render, whether AI is ready or not.
  if (!ai.ready) return <LoadingState className="p-4" />;
  if (!ai.enabled) return <AiDisabledState />;
  return (
    <div className="flex min-h-0 min-w-0 flex-1 flex-col">
      <ChatTranscript
        key={chat.conversationKey}
        {...props}
        conversation={chat.conversation}
        asked={chat.asked}
        onDraft={chat.draft}
        onRelogin={setReloginEngine}
      />
      <ChatInput {...props} chat={chat} />
      <ReloginDialog
        engine={reloginEngine}
        onClose={() => setReloginEngine(null)}
        onDone={() => void chat.conversation.regenerate()}
      />
    </div>
  );
}
