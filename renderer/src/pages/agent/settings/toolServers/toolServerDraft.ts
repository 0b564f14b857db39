import type { McpServerConfig, McpServerConfigInput } from '#bridge/agent.ts';
import { addressOwner } from '#common/secretOwner.ts';

/** A row as typed. */
export interface KVRow {
  k: string;
  v: string;
}

/** A tool server while it is being edited, with the fields of both kinds. */
export interface McpServerDraft {
  /** Empty for a new one. */
  id: string;
  name: string;
  enabled: boolean;
  kind: 'stdio' | 'http';
  command: string;
  /** Separated by blanks. */
  args: string;
  url: string;
  env: KVRow[];
  headers: KVRow[];
}

export const emptyDraft = (): McpServerDraft => ({
  id: '',
  name: '',
  enabled: true,
  kind: 'stdio',
  command: '',
  args: '',
  url: '',
  env: [],
  headers: [],
});

const toRows = (record: Readonly<Record<string, string>> = {}): KVRow[] =>
  Object.entries(record).map(([k, v]) => ({ k, v }));

/** Stored headers lose their values at another server, and have them again at the old one. */
export function withUrl(draft: McpServerDraft, url: string, stored: McpServerDraft): McpServerDraft {
  const isStoredServer = addressOwner(url) === addressOwner(stored.url);
  const storedValue = (key: string) => stored.headers.find(({ k }) => k === key)?.v;
  const headers = draft.headers.map(row => {
    const old = storedValue(row.k);
    if (old === undefined || row.v !== (isStoredServer ? '' : old)) return row;
    return { ...row, v: isStoredServer ? old : '' };
  });
  return { ...draft, url, headers };
}

export function toDraft({ id, name, enabled, transport }: McpServerConfig): McpServerDraft {
  const draft = { ...emptyDraft(), id, name, enabled, kind: transport.kind };
  // An older record may lack what its kind allows to be empty.
  if (transport.kind === 'http') return { ...draft, url: transport.url, headers: toRows(transport.headers) };
  const args: string[] | undefined = transport.args;
  return { ...draft, command: transport.command, args: args?.join(' ') ?? '', env: toRows(transport.env) };
}

/** Rows without a key are left out; of equal keys the last one holds. */
export const kvToRecord = (rows: readonly KVRow[]): Record<string, string> =>
  Object.fromEntries(rows.flatMap(({ k, v }) => (k.trim() ? [[k.trim(), v]] : [])));

/** Only the fields of the chosen kind are stored. */
export function toConfig({ id, name, enabled, kind, ...draft }: McpServerDraft): McpServerConfigInput {
  const transport =
    kind === 'http'
      ? ({ kind, url: draft.url.trim(), headers: kvToRecord(draft.headers) } as const)
      : ({
          kind,
          command: draft.command.trim(),
          args: draft.args.split(/\s+/).filter(Boolean),
          env: kvToRecord(draft.env),
        } as const);
  return { id, name: name.trim(), enabled, transport };
}

export const isComplete = ({ name, kind, command, url }: McpServerDraft): boolean =>
  Boolean(name.trim() && (kind === 'http' ? url : command).trim());
