import { useSyncExternalStore } from 'react';
import type { Conversation, ConversationState } from './conversation/Conversation.ts';

/**
 * One part of a conversation's state. The caller is only drawn anew when this part changes; others change many times a
 * second.
 */
export const useConversation = <Part extends keyof ConversationState>(
  conversation: Conversation,
  part: Part,
): ConversationState[Part] => useSyncExternalStore(conversation.subscribe, () => conversation.get()[part]);
