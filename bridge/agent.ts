import { z } from 'zod';
import type { PlainResult } from './results.ts';
import { largeRequest, push, request, returns } from './table.ts';

const text = z.string();

// Runs

const filePayload = z.object({
  /** MIME type. */
  mediaType: text,
  /** The file's bytes in Base64. */
  data: text,
  name: text.optional(),
});
export type AgentFilePayload = z.infer<typeof filePayload>;

const sendParams = z.object({
  /** Made by the page; names the run in every later event. */
  runId: text,
  sessionId: text,
  prompt: text,
  /** The page's interface language. */
  language: text,
  /** In which the page shows amounts of several accounts. */
  currency: text.optional(),
  /** Absent counts as "analysis". */
  surface: z.enum(['analysis', 'allocation', 'vtag']).optional(),
  /** The organisation that was open in cost allocation: what is proposed is for it. */
  domainId: text.optional(),
  images: z.array(filePayload).optional(),
  docs: z.array(filePayload).optional(),
});
export type AgentSendParams = z.infer<typeof sendParams>;

const regenerateParams = z.object({ runId: text, sessionId: text, language: text, currency: text.optional() });
export type AgentRegenerateParams = z.infer<typeof regenerateParams>;

/** `error`: "AI_DISABLED", "AGENT_RUN_ACTIVE", "NO_MESSAGE_TO_REGENERATE" or a text. */
export type AgentRunResult = PlainResult;

export interface AgentUsage {
  totalTokens: number;
  inputTokens?: number;
  outputTokens?: number;
  /** Tokens that the latest model call took of the model's window. */
  contextTokens?: number;
  contextWindow?: number;
  costUsd?: number;
}

export interface AgentLimitWindow {
  usedPercent: number;
  windowMins?: number;
  resetsAt?: number | string;
}
export interface AgentLimits {
  planType?: string;
  primary?: AgentLimitWindow;
  secondary?: AgentLimitWindow;
}

export interface AgentPromptField {
  key: string;
  label: string;
  description?: string;
  default?: string | number | boolean;
  required: boolean;
  type: 'string' | 'number' | 'boolean' | 'enum';
  /** Of an "enum". */
  options?: { value: string; label: string }[];
}
export interface AgentPromptRequest {
  promptId: string;
  kind: 'form' | 'approval';
  title: string;
  message: string;
  fields: AgentPromptField[];
}

const promptResponse = z.object({
  action: z.enum(['accept', 'decline']),
  /** Field key to entered value; empty entries are left out. */
  values: z.record(z.string(), z.union([z.string(), z.number(), z.boolean()])).optional(),
});
export type AgentPromptResponse = z.infer<typeof promptResponse>;

export interface ToolStep {
  id: string;
  name: string;
  /** "unknown": still running when the run ended. */
  status: 'running' | 'completed' | 'failed' | 'unknown';
  input?: string;
  output?: string;
  error?: string;
}

export interface AgentSource {
  id: string;
  /** Engine data, or a web page. */
  kind: 'qan' | 'web';
  title: string;
  detail?: string;
  url?: string;
  toolId?: string;
}

export interface AgentPlan {
  title: string;
  steps: { title: string; status: 'pending' | 'running' | 'completed' }[];
}

// Answer blocks: the page draws what it finds and tolerates missing fields.

export interface BlockColumn {
  key: string;
  label: string;
  align?: 'left' | 'center' | 'right';
}
export interface MetricBlockSpec {
  type: 'metric';
  items?: { label: string; value: string | number; unit?: string; delta?: number; deltaDir?: string }[];
}
export interface TableBlockSpec {
  type: 'table';
  columns?: BlockColumn[];
  rows?: Record<string, unknown>[];
}
export interface ChartBlockSpec {
  type: 'chart';
  chartType?: 'line' | 'area' | 'pie' | 'bar';
  title?: string;
  x?: string;
  series?: { key: string; label: string }[];
  data?: Record<string, unknown>[];
}

export interface ProposedDomain {
  name: string;
  desc?: string;
}
export type ProposalApply =
  | {
      kind: 'allocation';
      newDomain?: ProposedDomain;
      newUnits?: { name: string; parent?: string }[];
      accounts: unknown[];
    }
  | { kind: 'units-from-dimension'; accountId: string; dimension: string; newDomain?: ProposedDomain };
export interface ProposalBlockSpec {
  type: 'proposal';
  kind: 'allocation';
  proposalId: string;
  title: string;
  summary: string;
  preview?: { creates?: string[]; columns?: BlockColumn[]; rows?: Record<string, unknown>[] };
  apply?: ProposalApply;
  /** The organisation that it was proposed for. */
  domainId?: string;
}
export type AgentBlock = MetricBlockSpec | TableBlockSpec | ChartBlockSpec | ProposalBlockSpec;

/** What an agent engine reports; the host adds run and session before it reaches the page. */
export type AgentEngineEvent =
  | { type: 'text-delta'; text: string }
  /** The last characters of the text were the beginning of a message that broke off: it comes anew. */
  | { type: 'text-withdrawn'; length: number }
  | { type: 'thinking-delta'; text: string; partId?: string }
  | { type: 'tool-call'; toolName: string; toolId?: string; input?: string }
  | { type: 'tool-result'; toolId: string; status: 'completed' | 'failed'; output?: string; error?: string }
  | { type: 'browse'; url: string }
  | { type: 'source'; source: AgentSource }
  | { type: 'plan'; plan: AgentPlan }
  | { type: 'block'; block: AgentBlock }
  | { type: 'notice'; message: string }
  | { type: 'error'; message: string; relogin?: 'claude' | 'codex' }
  | { type: 'usage'; usage: AgentUsage }
  | { type: 'limits'; limits: AgentLimits }
  | { type: 'prompt'; request: AgentPromptRequest }
  | { type: 'done'; isError: boolean };
export type AgentEvent = AgentEngineEvent & { runId: string; sessionId: string };

/** A run in flight, for a page that opens its session meanwhile. */
export interface ActiveRunSnapshot {
  runId: string;
  sessionId: string;
  /** Milliseconds since the epoch. */
  startedAt: number;
  text: string;
  thinking: string;
  thinkingActive: boolean;
  tools: string[];
  toolSteps: ToolStep[];
  sources: AgentSource[];
  plan?: AgentPlan;
  blocks: AgentBlock[];
  prompts: AgentPromptRequest[];
}

export interface AgentFollowups {
  sessionId: string;
  /** At most 3 questions. */
  items: string[];
  loading: boolean;
}

/** A tool server that an engine connected at the start of a run. */
export interface McpServerState {
  name: string;
  status: string;
  transport?: 'stdio' | 'http';
  address?: string;
  builtin?: boolean;
}

// Chat store

export interface SessionMeta {
  id: string;
  workspaceId: string;
  engine: string;
  /** Empty: the engine's default. */
  model: string;
  title: string;
  /** The user chose the title. */
  titleCustom: boolean;
  groupId: string | null;
  /** Beginning of the latest message. */
  preview: string;
  createdAt: number;
  updatedAt: number;
  messageCount: number;
}

export interface StoredMessage {
  id: string;
  sessionId: string;
  role: 'user' | 'assistant';
  content: string;
  tools: string[];
  toolSteps: ToolStep[];
  sources: AgentSource[];
  plan?: AgentPlan;
  thinking?: string;
  blocks: AgentBlock[];
  error: boolean;
  /** The command-line tool whose sign-in had expired. */
  relogin?: 'claude' | 'codex';
  elapsedMs?: number;
  tokens?: number;
  costUsd?: number;
  createdAt: number;
}

export interface GroupMeta {
  id: string;
  workspaceId: string;
  name: string;
  createdAt: number;
}

// Engines

export type LocalEngineId = 'claude' | 'codex' | 'codebuddy';

const modelOption = z.object({
  /** Empty: the tool's own default. */
  id: text,
  label: text,
});
export type ModelOption = z.infer<typeof modelOption>;

export interface EngineInfo {
  /** A `LocalEngineId`, or the id of a configured provider. */
  id: string;
  label: string;
  logo: string;
  available: boolean;
  /** Why it isn't available. */
  reason?: string;
  setup?: { installed: boolean; loggedIn: boolean; canInstall: boolean; canLogin: boolean; usageUrl?: string };
  models: ModelOption[];
  defaultModel: string;
}

const defaults = z.object({
  /** The engine and model that a new chat takes. */
  engine: text,
  model: text,
  webSearch: z.boolean(),
});
export type AgentDefaults = z.infer<typeof defaults>;

// API providers

export type ProviderTransport = 'anthropic' | 'openai' | 'google' | 'bedrock' | 'azure';

export interface ProviderChannel {
  transport: ProviderTransport;
  label: string;
  short?: string;
  canListModels?: boolean;
  endpoints: { intl?: string; cn?: string };
  models: ModelOption[];
  help?: string;
  fields?: { key: string; label: string; placeholder?: string; required?: boolean }[];
}
export interface ApiProviderPreset {
  id: string;
  name: string;
  logo: string;
  help?: string;
  channels: ProviderChannel[];
}

const providerConfig = z.object({
  /** The instance being edited. */
  id: text.optional(),
  presetId: text,
  name: text,
  /** The chosen channel's transport. */
  channel: text,
  region: z.enum(['intl', 'cn']),
  /** Empty: the stored key of an existing instance. */
  apiKey: text,
  baseUrl: text.optional(),
  models: z.array(text),
  extra: z.record(z.string(), text).optional(),
});
export type ProviderConfigInput = z.infer<typeof providerConfig>;

/** A configured provider as the page sees it: without its key. */
export interface ConfiguredProvider {
  id: string;
  presetId: string;
  name: string;
  channel: string;
  region: 'intl' | 'cn';
  baseUrl?: string;
  models: string[];
  extra: Record<string, string>;
  hasKey: boolean;
}

/** A message that the page renders in its own language. */
export interface ProviderMessage {
  code: string;
  params?: Record<string, string | number>;
  /** Of "someFailed": one message for each failed model. */
  items?: { model: string; msg: ProviderMessage }[];
}
export interface ProviderTestResult {
  ok: boolean;
  /** The English text of `msg`. */
  message: string;
  msg: ProviderMessage;
}
export interface ProviderModelsResult extends ProviderTestResult {
  models: string[];
}

// Tool servers and skills

const mcpServerConfig = z.object({
  /** Given on the first save. */
  id: text.optional(),
  name: text,
  enabled: z.boolean(),
  transport: z.discriminatedUnion('kind', [
    z.object({
      kind: z.literal('stdio'),
      command: text,
      args: z.array(text),
      env: z.record(z.string(), text),
    }),
    z.object({ kind: z.literal('http'), url: text, headers: z.record(z.string(), text) }),
  ]),
});
export type McpServerConfigInput = z.infer<typeof mcpServerConfig>;
export type McpServerConfig = McpServerConfigInput & { id: string };

export interface SkillInfo {
  name: string;
  description: string;
  builtin: boolean;
  enabled: boolean;
  slug: string;
}
export interface SkillSource {
  name: string;
  description: string;
  instructions: string;
}
const skillInput = z.object({ slug: text.optional(), name: text, description: text, instructions: text });
export type SkillInput = z.infer<typeof skillInput>;

export const agent = {
  /** Answers when the run has ended. */
  send: request('agent:send', [sendParams], returns<AgentRunResult>()),
  regenerate: request('agent:regenerate', [regenerateParams], returns<AgentRunResult>()),
  activeRun: request('agent:active-run', [text], returns<ActiveRunSnapshot | null>()),
  cancel: request('agent:cancel', [text], returns()),
  respondPrompt: request('agent:respond-prompt', [text, promptResponse], returns()),
  onEvent: push<AgentEvent>('agent:event'),
  onSessionsChanged: push('agent:sessions:changed'),
  onEnginesChanged: push('agent:engines:changed'),
  onFollowups: push<AgentFollowups>('agent:followups'),
  onMcpServers: push<McpServerState[]>('agent:mcp-servers'),
  sessions: {
    list: request('agent:sessions:list', [], returns<SessionMeta[]>()),
    create: request(
      'agent:sessions:create',
      [text, z.object({ ephemeral: z.boolean().optional() }).optional()],
      returns<SessionMeta>(),
    ),
    get: largeRequest('agent:sessions:get', [text], returns<StoredMessage[]>()),
    remove: request('agent:sessions:delete', [text], returns()),
    removeMany: request('agent:sessions:delete-many', [z.array(text)], returns()),
    rename: request('agent:sessions:rename', [text, text], returns()),
    setGroup: request('agent:sessions:set-group', [text, text.nullable()], returns()),
    /** Session and model; the engine stays. */
    setModel: request('agent:sessions:set-model', [text, text], returns()),
  },
  engines: {
    list: request('agent:engines:list', [], returns<EngineInfo[]>()),
    getEnabled: request('agent:enabled:get', [], returns<boolean>()),
    setEnabled: request('agent:enabled:set', [z.boolean({ error: 'INVALID_AI_ENABLED' })], returns()),
    getDefaults: request('agent:defaults:get', [], returns<AgentDefaults>()),
    setDefaults: request('agent:defaults:set', [defaults], returns()),
    getClaudeCustomModels: request('agent:claude-custom-models:get', [], returns<ModelOption[]>()),
    setClaudeCustomModels: request('agent:claude-custom-models:set', [z.array(modelOption)], returns()),
    // An id that names no local engine is answered by the handlers, with a text.
    relogin: request('agent:engines:relogin', [text], returns<PlainResult>()),
    loginCommand: request('agent:engines:login-command', [text], returns<{ command: string }>()),
    recheck: request('agent:engines:recheck', [text], returns<{ loggedIn: boolean }>()),
    install: request('agent:engines:install', [text], returns<PlainResult>()),
    login: request('agent:engines:login', [text], returns<PlainResult>()),
    verify: request('agent:engines:verify', [text], returns<PlainResult>()),
    openUsage: request('agent:engines:open-usage', [text], returns<PlainResult>()),
  },
  providers: {
    list: request(
      'agent:providers:list',
      [],
      returns<{ presets: ApiProviderPreset[]; configured: ConfiguredProvider[] }>(),
    ),
    /** The instance's id. */
    save: request('agent:providers:save', [providerConfig], returns<string>()),
    remove: request('agent:providers:remove', [text], returns()),
    test: request('agent:providers:test', [providerConfig], returns<ProviderTestResult>()),
    models: request('agent:providers:models', [providerConfig], returns<ProviderModelsResult>()),
  },
  groups: {
    list: request('agent:groups:list', [], returns<GroupMeta[]>()),
    create: request('agent:groups:create', [text], returns<GroupMeta>()),
    rename: request('agent:groups:rename', [text, text], returns()),
    remove: request('agent:groups:delete', [text], returns()),
  },
  mcp: {
    list: request('agent:mcp-config:list', [], returns<McpServerConfig[]>()),
    save: request('agent:mcp-config:save', [mcpServerConfig], returns<McpServerConfig>()),
    remove: request('agent:mcp-config:remove', [text], returns()),
    toggle: request('agent:mcp-config:toggle', [text, z.boolean()], returns()),
  },
  skills: {
    list: request('agent:skills:list', [], returns<SkillInfo[]>()),
    toggle: request('agent:skills:toggle', [text, z.boolean()], returns()),
    save: request('agent:skills:save', [skillInput], returns<SkillInfo>()),
    remove: request('agent:skills:remove', [text], returns()),
    source: request('agent:skills:source', [text, z.boolean()], returns<SkillSource | null>()),
  },
};
