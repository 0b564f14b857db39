// What changes from turn to turn: the time, the language and the currency.

const DEFAULT_CODE = 'zh';
/**
 * Looked up before Intl.DisplayNames, which would tell these two apart by region and not by
 * script. The keys must be canonical codes, and "zh" must stay, as languageName falls back to it.
 */
const CHINESE: Record<string, string> = { zh: 'Simplified Chinese', 'zh-TW': 'Traditional Chinese' };

/**
 * Gives a code that Intl accepts, whatever comes in: missing, empty and malformed locales become
 * the default.
 */
function canonicalCode(locale: string | undefined): string {
  // Lets through a language and at most one further part: "pt-BR" passes, "zh-Hant-TW" doesn't.
  if (!locale || !/^[a-z]{2,3}(?:-[a-z\d]{2,8})?$/i.test(locale)) return DEFAULT_CODE;
  try {
    // Puts the case right, "zh-tw" to "zh-TW", without which the lookup in CHINESE would miss. It
    // throws on what fits the pattern and still is no valid tag, such as "en-a1".
    return Intl.getCanonicalLocales(locale)[0] ?? DEFAULT_CODE;
  } catch {
    return DEFAULT_CODE;
  }
}

/** English name of an interface language. */
export function languageName(locale?: string): string {
  const code = canonicalCode(locale);
  // With the fallback "none" an unknown code gives undefined, so that the default name follows;
  // otherwise the code itself would come back as the name. "dialect" turns pt-BR into "Brazilian
  // Portuguese".
  const names = new Intl.DisplayNames(['en'], { type: 'language', languageDisplay: 'dialect', fallback: 'none' });
  return CHINESE[code] ?? names.of(code) ?? CHINESE[DEFAULT_CODE]!;
}

/**
 * Goes by the interface language of the turn, and an unknown locale therefore asks for Simplified
 * Chinese. The leading empty line sets the section off from the text before it.
 */
export function agentLanguageInstruction(locale?: string): string {
  const language = languageName(locale);
  return `

[App language for this turn]
The Tesvo interface language is ${language}. Reply in ${language} by default, even when a suggested question, a bill field, a tool result or an earlier message uses another language. An explicit request for another reply language in this turn wins, also over a closing line that the app has added. Cloud product names, resource ids and quoted source text stay unchanged. Headings, explanations, reasoning summaries, plan titles and the labels of charts and tables that you create are in ${language}. Translate billing terms from tool results, Chinese field labels included, into ${language}; where you are unsure, use the English field name (payment as cash payable, invoice as billed amount) rather than mixing Chinese into another language.`;
}

/** What the user's pages show, so that the same question gets the same figures there and here. */
export const currencyPrompt = (currency = ''): string =>
  currency &&
  `

[Reporting currency]
The user's pages show costs of several accounts, organisations and cost centres in ${currency}, and an account's own bill in its own currency. The data tools do the same unless told otherwise. Keep to it unless the user asks for another currency or the current view names one: then pass that to the tools. Never add up or compare amounts of different currencies.`;

export function currentTimePrompt(now = new Date()): string {
  // No time zone is given, so that of the system applies. The locale is fixed, as the sentence
  // around the time is English in every interface language.
  const time = new Intl.DateTimeFormat('en-US', {
    weekday: 'long',
    month: 'long',
    day: 'numeric',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hour12: true,
  });
  // Some versions of the language data put a narrow blank before "PM".
  const text = time.format(now).replace(/\s/g, ' ');
  // The zone is read from the formatter itself, so that it is the one in which the time was
  // written.
  return `

[Current time]
It is currently ${text} (${time.resolvedOptions().timeZone}). Treat this as now for everything that is relative to time (today, this month, the last 7 days, month-over-month, year-over-year), and never assume another date.`;
}
