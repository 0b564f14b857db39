// The vendors whose models the agent can use with a key. The page shows these texts in its own language.
import type { ApiProviderPreset, ModelOption, ProviderChannel } from '#bridge/agent.ts';
import { providerAddress } from '#common/providerAddress.ts';
import { providerOwner } from '#common/secretOwner.ts';

/**
 * The id may be empty, as in the Ark channel, where the entry only tells the user to type one.
 * Blank ids are dropped both when a provider is tested and when it is saved.
 */
const model = (id: string, label: string): ModelOption => ({ id, label });

/** A vendor's international and China site, with the same paths. */
const sites = (intl: string, cn: string) => (path: string) => ({ intl: intl + path, cn: cn + path });
const glm = sites('https://api.z.ai', 'https://open.bigmodel.cn');
/**
 * Both channels of the preset build on this pair. The Coding Plan's models are looked up at the
 * path of the other channel, so the two must stay sites of the same vendor.
 */
const qwen = sites('https://dashscope-intl.aliyuncs.com', 'https://dashscope.aliyuncs.com');
const kimi = sites('https://api.moonshot.ai', 'https://api.moonshot.cn');
/**
 * The two domains differ by more than their ending: the China site has an extra 'i' before '.com'.
 */
const minimax = sites('https://api.minimax.io', 'https://api.minimaxi.com');
/**
 * Its channels list this host under `cn` alone. A provider whose region is 'intl' still gets this
 * address, since a missing address could send its key to another vendor.
 */
const ARK = 'https://ark.cn-beijing.volces.com';
/**
 * One site serves both regions. It is listed under `intl`, and a provider with region 'cn' falls
 * back to it.
 */
const DEEPSEEK = 'https://api.deepseek.com';

/**
 * The fields are spread last, so a channel can still set `canListModels` to false. The transport
 * can't be replaced, because the type leaves it out. Channels written without this helper have to
 * set the flag themselves, or asking for their models ends in `noListChannel`.
 */
const openaiChannel = (fields: Omit<ProviderChannel, 'transport'>): ProviderChannel => ({
  transport: 'openai',
  canListModels: true,
  ...fields,
});

/**
 * Both DeepSeek channels hold this same array, so a change made to it in place would show in both.
 */
const deepseekModels = [
  model('deepseek-chat', 'DeepSeek Chat'),
  model('deepseek-reasoner', 'DeepSeek Reasoner'),
  model('deepseek-v4-flash-vision-exp', 'DeepSeek V4 Flash Vision (Exp)'),
];

/** Stored providers name these ids: they never change. */
export const PROVIDER_PRESETS: ApiProviderPreset[] = [
  {
    id: 'glm',
    name: 'Z.ai GLM',
    logo: 'glm',
    help: 'Coding Plan or API key: z.ai (global) or bigmodel.cn (China)',
    channels: [
      {
        transport: 'anthropic',
        label: 'Anthropic-compatible · Coding Plan',
        short: 'Coding Plan',
        canListModels: true,
        endpoints: glm('/api/anthropic'),
        models: [model('glm-4.6', 'GLM-4.6'), model('glm-4.5', 'GLM-4.5')],
        help: 'The monthly Coding Plan endpoint; a coding-leaning model set',
      },
      openaiChannel({
        label: 'OpenAI-compatible · Open Platform',
        short: 'Open Platform',
        endpoints: glm('/api/paas/v4'),
        models: [model('glm-4.6', 'GLM-4.6')],
        help: 'Pay-as-you-go API key, full model list (refreshable)',
      }),
    ],
  },
  {
    id: 'qwen',
    name: 'Qwen',
    logo: 'qwen',
    help: 'API key: Alibaba Cloud Model Studio, bailian.console.aliyun.com',
    channels: [
      {
        transport: 'anthropic',
        label: 'Anthropic-compatible · Coding Plan',
        short: 'Coding Plan',
        canListModels: true,
        endpoints: qwen('/apps/anthropic'),
        models: [model('qwen3-coder-plus', 'Qwen3-Coder-Plus'), model('qwen3-coder-flash', 'Qwen3-Coder-Flash')],
        help: 'Claude Code direct endpoint — only models your Coding Plan covers (no /models API; verified by Test)',
      },
      openaiChannel({
        label: 'OpenAI-compatible · Model Studio (all models)',
        short: 'Model Studio',
        endpoints: qwen('/compatible-mode/v1'),
        models: [
          model('qwen3-max', 'Qwen3-Max'),
          model('qwen-plus', 'Qwen-Plus'),
          model('qwen3-coder-plus', 'Qwen3-Coder-Plus'),
        ],
        help: 'Pay-as-you-go API key, full Model Studio catalog (refreshable)',
      }),
    ],
  },
  {
    id: 'kimi',
    name: 'Kimi',
    logo: 'kimi',
    help: 'API key: platform.moonshot.ai (global) or platform.moonshot.cn (China)',
    channels: [
      {
        transport: 'anthropic',
        label: 'Anthropic-compatible · Kimi Code',
        short: 'Kimi Code',
        canListModels: true,
        endpoints: kimi('/anthropic'),
        models: [model('kimi-k2.7-code', 'Kimi K2.7 Code'), model('kimi-for-coding', 'Kimi (coding)')],
      },
      openaiChannel({
        label: 'OpenAI-compatible · Open Platform',
        short: 'Open Platform',
        endpoints: kimi('/v1'),
        models: [model('kimi-k2-turbo-preview', 'Kimi K2 Turbo')],
      }),
    ],
  },
  {
    id: 'doubao',
    name: 'Doubao',
    logo: 'doubao',
    help: 'Volcengine Ark; API key: console.volcengine.com',
    channels: [
      {
        transport: 'anthropic',
        label: 'Anthropic-compatible · Coding Plan',
        short: 'Coding Plan',
        endpoints: { cn: `${ARK}/api/coding` },
        models: [model('doubao-seed-code-preview-latest', 'Doubao Seed Code')],
      },
      openaiChannel({
        label: 'OpenAI-compatible · Ark',
        short: 'Ark',
        endpoints: { cn: `${ARK}/api/v3` },
        models: [model('', '(enter an endpoint id / model id)')],
        help: 'Ark bills per inference endpoint; model ids usually look like ep-…',
      }),
    ],
  },
  {
    id: 'deepseek',
    name: 'DeepSeek',
    logo: 'deepseek',
    help: 'API key: platform.deepseek.com',
    channels: [
      {
        transport: 'anthropic',
        label: 'Anthropic-compatible',
        short: 'Anthropic',
        canListModels: true,
        endpoints: { intl: `${DEEPSEEK}/anthropic` },
        models: deepseekModels,
      },
      openaiChannel({
        label: 'OpenAI-compatible',
        short: 'OpenAI',
        endpoints: { intl: `${DEEPSEEK}/v1` },
        models: deepseekModels,
      }),
    ],
  },
  {
    id: 'minimax',
    name: 'MiniMax',
    logo: 'minimax',
    help: 'API key: platform.minimax.io (global) or platform.minimaxi.com (China)',
    channels: [
      openaiChannel({
        label: 'OpenAI-compatible',
        endpoints: minimax('/v1'),
        models: [model('MiniMax-M3', 'MiniMax-M3')],
      }),
    ],
  },
  {
    id: 'openai',
    name: 'OpenAI',
    logo: 'openai',
    help: 'API key: platform.openai.com',
    channels: [
      openaiChannel({
        label: 'OpenAI official',
        endpoints: {},
        models: [model('gpt-5.1', 'GPT-5.1'), model('gpt-5', 'GPT-5'), model('gpt-4.1', 'GPT-4.1')],
      }),
    ],
  },
  {
    id: 'anthropic',
    name: 'Claude',
    logo: 'claude',
    help: 'API key: console.anthropic.com; billed separately from a local Claude CLI subscription',
    channels: [
      {
        transport: 'anthropic',
        label: 'Anthropic official',
        canListModels: true,
        endpoints: { intl: 'https://api.anthropic.com' },
        models: [model('claude-sonnet-5', 'Claude Sonnet 5')],
      },
    ],
  },
  {
    id: 'bedrock',
    name: 'Amazon Bedrock',
    logo: 'bedrock',
    help: 'Bedrock API key: AWS console. Grant model access in the selected Region.',
    channels: [
      {
        transport: 'bedrock',
        label: 'Bedrock',
        canListModels: true,
        endpoints: { intl: 'https://bedrock-runtime.us-east-1.amazonaws.com' },
        models: [],
        fields: [{ key: 'region', label: 'Region', placeholder: 'us-east-1', required: true }],
      },
    ],
  },
  {
    id: 'azure',
    name: 'Azure OpenAI',
    logo: 'azure',
    help: 'Find the API key and resource name in your Azure OpenAI resource.',
    channels: [
      {
        transport: 'azure',
        label: 'Azure OpenAI',
        endpoints: { intl: 'https://{resource}.openai.azure.com' },
        models: [],
        fields: [{ key: 'resourceName', label: 'Resource name', placeholder: 'my-resource', required: true }],
      },
    ],
  },
  {
    id: 'gemini',
    name: 'Gemini',
    logo: 'gemini',
    help: 'API key: Google AI Studio, aistudio.google.com',
    channels: [
      {
        transport: 'google',
        label: 'Google native',
        canListModels: true,
        endpoints: {},
        models: [model('gemini-2.5-pro', 'Gemini 2.5 Pro'), model('gemini-2.5-flash', 'Gemini 2.5 Flash')],
      },
    ],
  },
  {
    id: 'openai-compat',
    name: 'Custom (OpenAI-compatible)',
    logo: 'openai',
    help: 'Any OpenAI-compatible endpoint (self-hosted vLLM / enterprise gateway / relay)',
    channels: [
      openaiChannel({
        label: 'OpenAI-compatible',
        short: 'OpenAI-compatible',
        endpoints: {},
        models: [],
        help: 'Endpoint looks like {base}/chat/completions. Runs on the API engine.',
      }),
    ],
  },
  {
    id: 'anthropic-compat',
    name: 'Custom (Claude-compatible)',
    logo: 'claude',
    help: 'Any Anthropic-compatible endpoint (Claude Code drop-in gateway / relay)',
    channels: [
      {
        transport: 'anthropic',
        label: 'Anthropic-compatible',
        short: 'Anthropic-compatible',
        canListModels: true,
        endpoints: {},
        models: [],
        help: 'Endpoint looks like {base}/v1/messages. Runs on the Claude engine, keeping skills / reasoning / web search / chart blocks — prefer this one when your gateway speaks both protocols.',
      },
    ],
  },
];

/**
 * The first match wins, so ids have to be unique in the table. An unknown id gives undefined,
 * which callers must expect: a stored provider may name a preset that is no longer offered.
 */
export const getPreset = (id: string): ApiProviderPreset | undefined =>
  PROVIDER_PRESETS.find(preset => preset.id === id);

/**
 * A channel is found by its transport, so a preset can have just one for each transport; a second
 * would never be reached. The store also uses this to decide which records to keep when it reads
 * its file. Taking a channel out of the table therefore makes the providers saved with it vanish
 * from the user's list.
 */
export const getChannel = (presetId: string, transport: string): ProviderChannel | undefined =>
  getPreset(presetId)?.channels.find(channel => channel.transport === transport);

/** Claude Code asks it in place of its own vendor; the others are asked through their API. */
export const runsOnClaudeCode = ({ presetId, channel }: { presetId: string; channel: string }): boolean =>
  channel === 'anthropic' && presetId !== 'anthropic';

/** What a provider is called that the user gave no name. */
export function defaultInstanceName(presetId: string, transport: string): string {
  const preset = getPreset(presetId);
  const channel = getChannel(presetId, transport);
  // With a single channel the preset's name says enough, as in 'MiniMax'. An unknown preset falls
  // back to its id, and a known preset with an unknown channel to the preset's name.
  if (!preset || !channel || preset.channels.length === 1) return preset?.name ?? presetId;
  // The short label is preferred where there is one: `glm` over 'anthropic' becomes 'Z.ai GLM ·
  // Coding Plan'.
  return `${preset.name} · ${channel.short || channel.label}`;
}

/**
 * The part of a provider that decides where its key goes. Edited input and stored records both fit
 * this shape, so `shareKey` can compare one with the other.
 */
interface ProviderPlace {
  presetId: string;
  /**
   * Holds a transport such as 'openai', which is what `getChannel` looks for.
   */
  channel: string;
  /**
   * Picks among the preset's endpoints, 'intl' or 'cn'. The cloud region of Bedrock is a different
   * value and is kept in `extra`.
   */
  region: string;
  /**
   * When filled, it takes the place of the preset's endpoint. Leaving it undefined asks for the
   * vendor's own address, which is how the checks find out whether a provider is still at its
   * vendor.
   */
  baseUrl?: string | undefined;
  /**
   * Plays no part in `providerBase`, but is passed on when the owner is worked out. A caller that
   * compares an edit with a stored provider should merge the stored values in first, as `keyFor`
   * does, or a value the edit leaves out would count as a difference.
   */
  extra?: Record<string, string> | undefined;
}

/** A provider's address. Without one a key would go to the wrong vendor: only OpenAI's own preset may do without. */
export const providerBase = ({ presetId, channel, region, baseUrl }: ProviderPlace): string | undefined =>
  providerAddress(getChannel(presetId, channel)?.endpoints ?? {}, region, baseUrl);

/** Whether a key that was typed for one of them may be sent to the other. */
export function shareKey(one: ProviderPlace, other: ProviderPlace): boolean {
  // The address is worked out anew for each side, so an edit of region, channel or base URL counts
  // by where it leads and not by which field changed.
  const ownerOf = (provider: ProviderPlace) => providerOwner({ ...provider, address: providerBase(provider) });
  return ownerOf(one) === ownerOf(other);
}
