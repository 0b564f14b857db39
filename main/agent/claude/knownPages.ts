import type { HookCallbackMatcher, HookInput, HookJSONOutput, Options } from '@anthropic-ai/claude-agent-sdk';

/** A line of its own that names what follows, as the page writes it around a question in any language. */
const HEADING = /^[^]*(?:(?:^|\n)\[[^\]\n]+\]\n|\n\n---\n\n)/;

/** What the user wrote of a question. Names and figures that the page put in front of it are other people's words. */
function typedPart(prompt: string): string {
  if (!/^\[[^\]\n]+\]/.test(prompt) || !HEADING.test(prompt)) return prompt;
  return prompt.replace(HEADING, '').replace(/^- .*$/gm, '');
}

/** An address without what makes no difference: "HTTPS://www.Example.com/a/#b" is "example.com/a". */
function plainAddress(address: unknown): string | undefined {
  const url = typeof address === 'string' ? URL.parse(address) : null;
  if (!url || !/^https?:$/.test(url.protocol) || url.username || url.password) return undefined;
  return decoded(url.host.replace(/^www\./, '') + url.pathname.replace(/\/$/, '') + url.search);
}

const decoded = (text: string) => {
  try {
    return decodeURI(text);
  } catch {
    return text;
  }
};
/** A text with its addresses as `plainAddress` writes them, as far as they begin. */
const withPlainHosts = (text: string) =>
  decoded(text).replace(/(?<![\w./-])(?:https?:\/\/)?[\w-]+(?:\.[\w-]+)+/gi, host =>
    host.toLowerCase().replace(/^(?:https?:\/\/)?www\./, ''),
  );

/** Whether an address stands in a text, and not as a part of another name. */
function mentions(text: string, address: string): boolean {
  for (let at = text.indexOf(address); at >= 0; at = text.indexOf(address, at + 1)) {
    const end = at + address.length;
    if (!/[\w.-]/.test(text[at - 1] ?? '') && !/^(?:[\w-]|\.\w)/.test(text.slice(end, end + 2))) return true;
  }
  return false;
}

const REFUSAL: HookJSONOutput = {
  hookSpecificOutput: {
    hookEventName: 'PreToolUse',
    permissionDecision: 'deny',
    permissionDecisionReason:
      'Only a page whose address the user wrote, or that a web search returned, can be read. Search for it, or ask the user for the address.',
  },
};

/**
 * The web pages that the model may read. An address can carry away what the model knows, and the name of a resource is
 * enough to talk it into that, so it can't make up any.
 */
export class KnownPages {
  /** Whatever holds an address that isn't of the model's making. */
  readonly #texts = new Set<string>();

  /** Takes what the user has written. */
  addPrompts(prompts: string[]): void {
    for (const prompt of prompts) this.#texts.add(withPlainHosts(typedPart(prompt)));
  }

  isKnown(address: unknown): boolean {
    const plain = plainAddress(address);
    return plain !== undefined && [...this.#texts].some(text => mentions(text, plain));
  }

  /** For a run of Claude Code. */
  readonly hooks: Options['hooks'] & { PreToolUse: HookCallbackMatcher[] } = {
    PreToolUse: [
      {
        matcher: 'WebFetch',
        hooks: [
          input => {
            const asked = input.hook_event_name === 'PreToolUse' ? input.tool_input : undefined;
            return Promise.resolve(this.isKnown((asked as { url?: unknown } | undefined)?.url) ? {} : REFUSAL);
          },
        ],
      },
    ],
    PostToolUse: [{ matcher: 'WebSearch|WebFetch', hooks: [input => Promise.resolve(this.#learn(input))] }],
  };

  #learn(input: HookInput): HookJSONOutput {
    if (input.hook_event_name !== 'PostToolUse') return {};
    const { results, code, result } = (input.tool_response ?? {}) as {
      results?: (string | { content?: { url?: unknown }[] })[];
      code?: number;
      result?: string;
    };
    // A search also answers texts, which the model wrote.
    for (const hit of results ?? []) {
      if (typeof hit !== 'object') continue;
      for (const { url } of hit.content ?? []) this.#texts.add(plainAddress(url) ?? '');
    }
    // A known page that has moved names its new address.
    if (code && code >= 300 && code < 400 && result) this.#texts.add(withPlainHosts(result));
    return {};
  }
}
