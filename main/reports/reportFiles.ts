import { mkdir, open, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { randomBytes } from 'node:crypto';
import type { ReportMeta, ReportParams } from '#bridge/reports.ts';
import type { Overview } from '#common/overview/overviewRecords.ts';
import { userDataPath } from '../desktop.ts';
import { move } from '../files.ts';

export interface Snapshot {
  meta: ReportMeta;
  overview: Overview;
}

/** A folder's name: it stays within its parent. */
const safe = (text: string) =>
  text.replaceAll(/[^A-Za-z0-9_.-]/g, '_').replace(/^\.+$/, dots => '_'.repeat(dots.length));

export const safeWorkspaceId = (workspaceId: string) => workspaceId.replaceAll(/[^A-Za-z0-9_-]/g, '');

/** A name may have 255 characters; a cloud's tag keys alone have up to 512. */
const LONGEST = 200;

/** Different groupings may share an id (every character of a Chinese tag reads "_"): the meta tells them apart. */
export const keyOf = ({ period, groupBy, toCurrency }: Pick<ReportParams, 'period' | 'groupBy' | 'toCurrency'>) =>
  `${safe(`${period}__${groupBy || 'service'}`).slice(0, LONGEST)}__${safe(toCurrency || 'native')}`;

export const snapshotFolder = (root: string, workspaceId: string, accountId: string, id: string) =>
  join(root, safeWorkspaceId(workspaceId), safe(accountId), id);

/** For a workspace that is removed, or leads to another engine: the same account may cost something else there. */
export async function forgetReports(workspaceId: string): Promise<void> {
  await rm(userDataPath('reports', safeWorkspaceId(workspaceId)), {
    recursive: true,
    force: true,
    maxRetries: 5,
  }).catch((error: unknown) => console.warn('[report] Briefs of another engine stay:', error));
}

async function read(file: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(file, 'utf8'));
  } catch {
    return undefined;
  }
}

/** Writes a new file and puts it in the old one's place, so that nobody reads half of it. It doesn't block the host. */
export async function writeReportFile(folder: string, name: string, content: unknown): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const draft = join(folder, `${name}.${randomBytes(4).toString('hex')}.tmp`);
  try {
    const file = await open(draft, 'w', 0o600);
    try {
      await file.writeFile(JSON.stringify(content));
      await file.sync();
    } finally {
      await file.close();
    }
    await move(draft, join(folder, name));
  } catch (error) {
    await rm(draft, { force: true });
    throw error;
  }
}

export async function loadSnapshot(folder: string, params: ReportParams): Promise<Snapshot | null> {
  const [meta, overview] = (await Promise.all([
    read(join(folder, 'meta.json')),
    read(join(folder, 'overview.json')),
  ])) as [Partial<ReportMeta> | null | undefined, Partial<Overview> | null | undefined];
  if (typeof meta?.period !== 'string' || !Array.isArray(overview?.series)) return null;
  if (meta.groupBy !== (params.groupBy || 'service') || (meta.toCurrency ?? '') !== params.toCurrency) return null;
  const snapshot = { meta, overview } as Snapshot;
  // Snapshots of earlier versions tell of drivers alone.
  if (!overview.attention) {
    snapshot.overview.attention = (overview.drivers ?? []).map(driver => ({ ...driver, topResource: null }));
  }
  return snapshot;
}
