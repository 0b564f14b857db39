/*
 * Turns message codes into English text and packs them for the page. `result` sends the rendered
 * text together with the code and its parameters, so a reader can use either. `MsgError` does the
 * same for code that throws: its `message` is the English text and `msg` keeps the structured
 * form.
 */
import type { ProviderMessage, ProviderTestResult } from '#bridge/agent.ts';

/** The page has these texts in its own language; they are for everybody else. */
const EN: Record<string, string> = {
  httpAuth: 'API key is invalid or lacks permission',
  httpPlan: "Your plan doesn't include this model",
  http404: 'Wrong Base URL or model id (404)',
  http400: 'Request rejected (usually a wrong model id)',
  httpStatus: 'HTTP {{status}}',
  timeout: 'Connection timed out (check Base URL / network)',
  connectFailed: 'Connection failed: {{detail}}',
  connected: 'Connected ({{model}})',
  keyOkModelMissing: 'Key works, but model "{{model}}" isn\'t in this endpoint\'s model list — check the model id',
  noModelApi: 'Something answers there, but no model API — check the Base URL',
  needRegion: 'Enter a Region first',
  needResourceName: 'Enter the resource name first',
  unknownProvider: 'Unknown provider "{{id}}"',
  needKey: 'Enter an API key first',
  needBaseUrl: 'Base URL is missing',
  needModel: 'Select at least one model first',
  allOk: 'Connected ({{count}} models all available)',
  someFailed: 'Some models are unavailable: {{list}} (the rest work; you can still save)',
  noListApi: 'No model-listing API available',
  emptyList: 'The API returned an empty list',
  noListChannel: 'This channel has no model-listing API — use "Test" to check model ids',
  fetched: 'Fetched {{count}} models',
  fetchedBorrowed:
    'Fetched {{count}} models (from the sibling OpenAI-compatible endpoint; your plan may not cover them all — each is verified before saving)',
  badKeyChar:
    'The API key contains a character that shouldn\'t be there ("{{char}}") — check for pasted Chinese text, spaces or line breaks',
  aiOff: 'AI is off. Enable AI in Agent settings before testing a model connection.',
};

/** A message in English. */
export function renderMsg({ code, params = {}, items }: ProviderMessage): string {
  // Each failed model's message is rendered by this same function. Without `items` the list stays
  // undefined, and `params` is used unchanged.
  const list = items?.map(({ model, msg }) => `${model} — ${renderMsg(msg)}`).join('; ');
  const values: Record<string, string | number> = list === undefined ? params : { ...params, list };
  // An unknown code is shown as itself, and a placeholder without a value becomes empty text.
  // `httpStatus` with status 503 reads 'HTTP 503'.
  const text = (EN[code] ?? code).replace(/\{\{(\w+)\}\}/g, (_all, name: string) => String(values[name] ?? ''));
  // The `http` texts have no place for a detail, so it is appended: 'HTTP 503: busy'.
  // `connectFailed` names `detail` in its own text and must not get it twice.
  return code.startsWith('http') && params['detail'] ? `${text}: ${params['detail']}` : text;
}

export const result = (ok: boolean, msg: ProviderMessage): ProviderTestResult => ({ ok, message: renderMsg(msg), msg });

/** A failure that the page can tell in the user's language. */
export class MsgError extends Error {
  readonly msg: ProviderMessage;
  /**
   * `options` passes a `cause` on to `Error`, so the original failure can stay attached.
   */
  constructor(msg: ProviderMessage, options?: ErrorOptions) {
    super(renderMsg(msg), options);
    this.msg = msg;
  }
}
