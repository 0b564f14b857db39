import type {
  AgentEngineEvent,
  AgentFilePayload,
  AgentLimits,
  AgentPromptRequest,
  AgentPromptResponse,
  AgentUsage,
  ProviderTransport,
} from '#bridge/agent.ts';

/** What an API provider is reached with. */
export interface ApiConfig {
  transport: ProviderTransport;
  apiKey: string;
  /** Absent: the vendor's own address. */
  baseUrl?: string;
  extra: Record<string, string>;
  model: string;
}

/** Runs the Claude engine against another vendor's endpoint that speaks its protocol. */
export interface AnthropicOverride {
  baseUrl: string;
  authToken: string;
  /** Empty: the endpoint's own choice. */
  model: string;
}

/** A question or an answer of the chat so far. */
export interface Said {
  role: 'user' | 'assistant';
  content: string;
  images?: AgentFilePayload[];
  docs?: AgentFilePayload[];
}

export interface AgentRunOptions {
  /** The engine's own session, from an earlier turn of the chat. */
  resume?: string;
  /** Empty: the engine's default. */
  model: string;
  /** The page's interface language. */
  language: string;
  /** Whose bills the chat is about. Absent: those of the selected workspace. */
  workspaceId?: string | undefined;
  /** In which the page shows amounts of several accounts. */
  currency?: string | undefined;
  webSearch: boolean;
  images?: AgentFilePayload[];
  docs?: AgentFilePayload[];
  /** The chat so far, for engines that keep no conversation of their own or have lost it. */
  history: Said[];
  onSessionId: (id: string) => void;
  onUsage: (usage: AgentUsage) => void;
  onLimits: (limits: AgentLimits) => void;
  /** The model is at work on something that nobody is shown, such as its reasoning. */
  onHiddenWork?: () => void;
  /** Answers "decline" when the run ends before the user does. */
  requestInput: (request: AgentPromptRequest) => Promise<AgentPromptResponse>;
  onMcpServers: (servers: { name: string; status: string }[]) => void;
  /** A single completion: no tools, and the prompt as it is. */
  completion?: boolean;
  systemPrompt?: string;
  anthropicOverride?: AnthropicOverride;
  apiConfig?: ApiConfig;
}

/**
 * One turn on an engine. It settles when the engine has stopped; a failure arrives as an "error" event followed by
 * "done", and an aborted run ends promptly.
 */
export type EngineRun = (
  prompt: string,
  abort: AbortController,
  onEvent: (event: AgentEngineEvent) => void,
  options: AgentRunOptions,
) => Promise<void>;
