import type { List } from '#common/billRecords.ts';
import { type ApiEnvelope, ApiError } from './apiRequest.ts';
import { read, withQuery } from './engineCalls.ts';
import { readAnswer } from './readAnswer.ts';

/** What a cloud provider published about an incident; times are ISO texts. */
interface IncidentUpdate {
  time: string;
  /** Markdown. */
  text: string;
}

export interface StatusIncident {
  id: string;
  title: string;
  /** "outage", "degraded" or "info". */
  severity: string;
  start: string;
  /** Empty while it goes on. */
  end?: string;
  services?: List<string>;
  regions?: List<string>;
  updates?: List<IncidentUpdate>;
  /** Its page at the provider. */
  url?: string;
}

export interface StatusCloud {
  id: string;
  name: string;
  /** "global" or "china". */
  group: string;
  /** False where the engine can't read the provider's status page. */
  ok: boolean;
  /** False where that page only lists what is going on. */
  history: boolean;
  /** How many the page covers; 0 when it doesn't say. */
  services?: number;
  incidents?: List<StatusIncident>;
}

export interface StatusFeed {
  updatedAt: string;
  /** How many days the bars of a provider cover. */
  days: number;
  clouds?: List<StatusCloud>;
}

export interface StatusDay {
  date: string;
  hasEvent: boolean;
}

export interface ServiceDay {
  date: string;
  /** What happened, in markdown that may hold HTML. Blank on a quiet day. */
  eventMarkdown?: string;
}

export interface ServiceStatus {
  serviceName: string;
  serviceCode: string;
  byDate?: List<ServiceDay>;
}

/** How the public clouds are doing. */
export const ToolsService = {
  /** "unsupported" where the engine has no feed, null as long as it hasn't collected one. */
  async listStatusWeb(lang: 'zh' | 'en'): Promise<StatusFeed | 'unsupported' | null> {
    // Past `apiRequest`, which makes one failure of every refusal.
    const path = withQuery('/v1/qan/status/web', { lang });
    const { status, data } = await readAnswer(window.qan.api.request({ method: 'GET', path, auth: true }));
    if (status === 404) return 'unsupported';
    const envelope = data as ApiEnvelope<StatusFeed> | null | undefined;
    if (status >= 400 || envelope?.code) throw new ApiError(status, envelope ?? undefined, `HTTP ${status}`);
    return envelope?.data ?? null;
  },
  listStatusSum: (provider: string) =>
    read<{ summary?: { byDate?: List<StatusDay> } | null }>(withQuery('/v1/qan/status/sum', { provider })),
  listStatusByService: (provider: string, date: string) =>
    read<{ byService?: List<ServiceStatus> }>(withQuery('/v1/qan/status/service', { provider, date })),
  listStatusByRegion: (provider: string, date: string, service: string) =>
    read(withQuery('/v1/qan/status/region', { provider, date, service })),
};
