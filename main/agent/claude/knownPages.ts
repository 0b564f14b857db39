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
  return url.host.replace(/^www\./, '') + url.pathname.replace(/\/$/, '') + url.search;
}

/**
 * A plain address as people write it, with its letters of other scripts. Only where it is the one way to write it: a
 * choice between "a" and "%61" for every letter would carry away as much as an address of the model's own.
 */
function asWritten(plain: string): string {
  try {
    const written = decodeURI(plain);
    return encodeURI(written).replaceAll('%25', '%') === plain ? written : plain;
  } catch {
    return plain;
  }
}

/** A text with its addresses as `plainAddress` writes them, as far as they begin. */
const withPlainHosts = (text: string) =>
  text.replace(/(?<![\w./-])(?:https?:\/\/)?[\w-]+(?:\.[\w-]+)+/gi, host =>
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
  /** What the user wrote, with addresses anywhere in it. */
  readonly #texts = new Set<string>();
  /** Plain addresses that searches and moved pages have named. */
  readonly #named = new Set<string | undefined>();

  /** Takes what the user has written. */
  addPrompts(prompts: string[]): void {
    for (const prompt of prompts) this.#texts.add(withPlainHosts(typedPart(prompt)));
  }

  isKnown(address: unknown): boolean {
    const plain = plainAddress(address);
    if (plain === undefined) return false;
    const written = asWritten(plain);
    return this.#named.has(plain) || [...this.#texts].some(text => mentions(text, plain) || mentions(text, written));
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
    const {
      results,
      code = 0,
      ...page
    } = (input.tool_response ?? {}) as {
      results?: (string | { content?: { url?: unknown }[] })[];
      code?: number;
      url?: string;
      result?: string;
    };
    // A search also answers texts, which the model wrote.
    for (const hit of results ?? []) {
      if (typeof hit !== 'object') continue;
      for (const { url } of hit.content ?? []) this.#named.add(plainAddress(url));
    }
    if (code >= 300 && code < 400) this.#named.add(plainAddress(newAddress(page)));
    return {};
  }
}

/**
 * Where a page has moved to. Claude Code tells it in a text that also repeats what the model asked: only the line behind
 * the old address is the server's.
 */
function newAddress({ url = '', result = '' }: { url?: string; result?: string }): string | undefined {
  const [, behind = ''] = result.split(`Original URL: ${url}\n`);
  return /^\s*Redirect URL[^\n]*?: (\S+)/.exec(behind)?.[1];
}
