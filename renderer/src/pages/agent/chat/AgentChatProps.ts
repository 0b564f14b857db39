import type { ComponentType, ReactNode } from 'react';
import type { AgentLimits, AgentSendParams, AgentUsage, SessionMeta } from '#bridge/agent.ts';

export interface EmptyStateProps {
  /** Puts a question into the input, and goes there. */
  onDraft: (question: string) => void;
}

export interface AgentChatProps {
  /** None: a new conversation, which begins with its first question. */
  sessionId?: string | null;
  /** Asked once, as soon as the chat is there. */
  firstQuestion?: string | undefined;
  /** The engine of the shown conversation, else the default one. */
  engine?: string;
  /** No engine can answer. */
  noEngine?: boolean;
  onOpenSettings?: () => void;
  /** Id of the engine's mark. */
  engineLogo?: string;
  /** The chat has begun a conversation for its first question; `sessionId` is expected to follow. */
  onSessionCreated?: (session: SessionMeta) => void;
  /** At the end of every run. */
  onActivity?: () => void;
  onRunningChange?: (running: boolean) => void;
  onMeta?: (usage: AgentUsage | null, limits: AgentLimits | null) => void;
  /** The conversations that are being answered, shown or not. */
  onRunningSessionsChange?: (sessionIds: string[]) => void;
  /** In the bottom row of the input. */
  inputFooter?: ReactNode;
  aboveInput?: ReactNode;
  /** What the questions are about, for the chat's own empty state. */
  starterScope?: string;
  /** In place of the chat's own empty state. */
  EmptyState?: ComponentType<EmptyStateProps>;
  /** Opens a link of an answer; otherwise the system's browser does. */
  onBrowse?: (url: string) => void;
  /** Keeps the conversations that the chat begins out of the list. */
  ephemeralSession?: boolean;
  surface?: AgentSendParams['surface'];
  /** The organisation that is open in cost allocation. */
  domainId?: string | undefined;
  /** Turns a question into the prompt that is sent: adds what it is about. */
  preparePrompt?: (question: string) => string;
  /** The tighter arrangement of the panel beside a page. */
  compact?: boolean;
}
