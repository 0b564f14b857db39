import { useSyncExternalStore } from 'react';
import type { Conversation, ConversationState } from './conversation/Conversation.ts';

/** One part of a conversation's state: its other changes, many a second, don't draw the caller anew. */
export const useConversation = <Part extends keyof ConversationState>(
  conversation: Conversation,
  part: Part,
): ConversationState[Part] => useSyncExternalStore(conversation.subscribe, () => conversation.get()[part]);
