import type { AgentSendParams } from '#bridge/agent.ts';
import type { ChatAttachment } from '../../attachments/attachment.ts';

/** Who asked, and hears when the question could not be sent. */
export interface Asker {
  /** Puts it back into the input. False: that holds something else by now, or is gone. */
  takeBack: (question: Question) => boolean;
  fail: (step: 'create' | 'send', error: unknown) => void;
}

export interface Question {
  /** As it was typed. */
  text: string;
  /** As it is sent: with what it was about at the moment it was asked. */
  prompt: string;
  /** Names it in a line, and the conversation that it begins. */
  title: string;
  attachments: readonly ChatAttachment[];
  /** The engine that will answer: it decides how attachments travel. */
  engine?: string;
  surface?: AgentSendParams['surface'];
  /** The organisation that was open in cost allocation. */
  domainId?: string | undefined;
  /** Keeps a conversation that it begins out of the list. */
  ephemeral?: boolean;
  asker: Asker;
}
