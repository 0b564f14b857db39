import { askEach } from '#common/askEach.ts';
import type { ABill, BillGroup, DimensionFilter, GroupKey, List, TimePeriod } from '#common/billRecords.ts';
import { monthBefore, shiftMonth } from '#common/period.ts';
import { isVtagGroupBy, VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import type { Frame } from './dataTool.ts';
import type { EngineClient } from './engineClient.ts';

export interface Dimension {
  groupBy: string;
  groups?: List<GroupKey>;
  tags?: List<{ key: string; values?: List<string> }>;
}

interface VirtualTag {
  keyId: string;
  key: string;
  values?: List<{ value: string }>;
}

export const isTagValue = ({ groupKey: { key } }: Pick<BillGroup, 'groupKey'>): boolean =>
  !!key && key !== VTAG_UNASSIGNED_SENTINEL;

export const readVirtualTags = async (engine: EngineClient): Promise<VirtualTag[]> =>
  (await engine.read<{ list?: List<VirtualTag> }>('vt')).list ?? [];

/**
 * The values of virtual tags that aren't in all bills yet, or couldn't be written into them: without a word they would seem to
 * cost less, or nothing.
 */
export async function unwritten(
  engine: EngineClient,
  keys: readonly string[],
  accountId = '',
): Promise<{ notInBillsYet?: string[] }> {
  if (!keys.some(isVtagGroupBy)) return {};
  type Mappings = { list?: List<{ value: string; accountId: string; accountName: string; status: string }> };
  const tags = (await readVirtualTags(engine)).filter(({ key }) => keys.includes(`vtag::${key}`));
  const question = (keyId: string) => ({ accountId, keyId, valId: '' });
  const answers = await Promise.all(
    // What is found in the bills is right without it.
    tags.map(({ keyId }) => engine.query<Mappings>('vt/mapping/groups', question(keyId)).catch((): Mappings => ({}))),
  );
  const open = answers.flatMap(({ list }) => list ?? []).filter(({ status }) => /^(?:Updating|Failed)$/.test(status));
  return open.length > 0
    ? {
        notInBillsYet: open.map(
          ({ value, accountId: id, accountName }) => `${value}: its costs in ${accountName} (${id})`,
        ),
      }
    : {};
}

interface Asked {
  start?: string | undefined;
  end?: string | undefined;
  accessId?: string | undefined;
}

/** The keys of the cloud tags on which an account has costs. */
export async function readTagKeys(
  engine: EngineClient,
  accountId: string,
  { start = '', end = '', accessId }: Asked,
): Promise<string[]> {
  const months = new URLSearchParams({ startMonth: start.slice(0, 7), endMonth: end.slice(0, 7) });
  const path = `prov/account/${accountId}/bill/tag/keys?${months.toString()}`;
  return (await engine.read<{ keys?: List<string> }>(path, accessId)).keys ?? [];
}

const cloudTagsIn = (groupBys: readonly string[]) =>
  new Set(groupBys.flatMap(key => (key.startsWith('tag::') ? key.slice('tag::'.length) : [])));

type Grouped = { timestamp: string; groups?: List<Pick<BillGroup, 'groupKey' | 'invoice'>> };

/** All that an account was billed, by a tag. */
const readTagged =
  (engine: EngineClient, accountId: string, grant?: string) =>
  async (frame: Frame, groupBy: string): Promise<Grouped[]> => {
    const query = { ...frame, groupBy, includes: { dimensions: [] }, toCurrency: '', skipRows: true };
    type Bills = { dataPlane?: { bills?: List<ABill> } | null };
    const { dataPlane } = await engine.query<Bills>(`prov/account/${accountId}/bills`, query, grant);
    return dataPlane?.bills ?? [];
  };

/** The share of all costs with a tag must have moved so far before it explains how those of its values did. */
const MOVED = 0.1;

/**
 * What got a tag within a time, or the month before it, would seem to have begun or risen then. `read`: all that was billed, by the
 * tag.
 */
export async function taggedSince(
  groupBys: readonly string[],
  { start = '', end = '' }: Asked,
  read: (frame: Frame, groupBy: string) => Promise<readonly Grouped[]>,
): Promise<{ onlyTaggedSince?: string }> {
  const timePeriod = { start: monthBefore(start.slice(0, 7)), end: end.slice(0, 7) };
  // Nobody can tag a support plan, which would be all that there is on the first of a month.
  const billed = (groups: readonly Pick<BillGroup, 'invoice'>[], isWhole = false) =>
    groups.reduce((sum, { invoice }) => sum + ((isWhole && invoice?.est?.onDemand) || invoice?.curr?.onDemand || 0), 0);
  const found = await askEach([...cloudTagsIn(groupBys)], async key => {
    const readShares = async (months: TimePeriod) => {
      // What was found is right without it.
      const bills = await read({ granularity: 'monthly', timePeriod: months }, `tag::${key}`).catch(() => []);
      return bills.flatMap(({ timestamp: month, groups: all }) => {
        const [groups, tagged] = [all ?? [], (all ?? []).filter(isTagValue)];
        if (billed(groups) <= 0) return [];
        // A running month is as large as it will be.
        const [whole, withTag] = [billed(groups, true), billed(tagged, true)];
        return { month, share: billed(tagged) / billed(groups), withTag, without: whole - withTag };
      });
    };
    const shares = await readShares(timePeriod);
    const sorted = shares.toSorted((one, other) => one.share - other.share);
    const [least, most] = [sorted[0], sorted.at(-1)];
    if (!least || !most) return [];
    if (least === most) {
      // Of the first month of all only the next one tells: a cloud may count a tag only since somebody activated it there.
      const isFirst = least.month > timePeriod.start;
      if (!isFirst || !least.share || least.share > 1 - MOVED) return [];
      const next = shiftMonth(least.month, 1).slice(0, 7);
      const [later] = await readShares({ start: next, end: next });
      if (later && later.share - least.share < MOVED) return [];
    } else {
      // What has a tag may really have risen: then the rest hasn't fallen by it.
      const moved = Math.min(most.withTag - least.withTag, least.without - most.without);
      if (most.share - least.share < MOVED || moved < (MOVED / 2) * (least.withTag + least.without)) return [];
    }
    return `"${key}": ${shares.map(({ month, share }) => `${Math.round(share * 100)} % in ${month}`).join(', ')}`;
  });
  const tagged = found.flat().join('; ');
  return tagged
    ? {
        onlyTaggedSince: `Of what was billed by use, so much had the tag ${tagged}. What seems to have begun, risen or fallen may only have got or lost it`,
      }
    : {};
}

export const lettersOf = (key: string) => key.toLowerCase().replaceAll(/[^\p{L}\p{N}]/gu, '') || key;

/**
 * Each cloud has its own rules for keys, and people their habits: what carries "CostCenter" would pass for untagged beside
 * "cost-center".
 */
export async function writtenOtherwise(
  engine: EngineClient,
  groupBys: readonly string[],
  accounts: readonly { id: string; name?: string }[],
  asked: Asked,
): Promise<{ tagAlsoWritten?: string }> {
  const wanted = cloudTagsIn(groupBys);
  if (wanted.size === 0) return {};
  const letters = new Set([...wanted].map(lettersOf));
  const found = await askEach(accounts, async ({ id, name }) => {
    // What was found is right without it.
    const keys = await readTagKeys(engine, id, asked).catch(() => []);
    const others = keys.filter(key => !wanted.has(key) && letters.has(lettersOf(key)));
    return others.map(key => `"${key}"${name ? ` in ${name} (${id})` : ''}`);
  });
  const written = found.flat().join(', ');
  return written
    ? { tagAlsoWritten: `${written}. What carries only that is "N/A" here, or left out: ask for it, too` }
    : {};
}

/** By what an account's bills can be divided, with the values that have costs in a period. */
export async function readDimensions(
  engine: EngineClient,
  accountId: string,
  { start = '', end = '', accessId }: Asked,
): Promise<Dimension[]> {
  const body = { timePeriod: { start, end }, includes: { dimensions: [] } };
  const [{ groupDimList }, virtualTags] = await Promise.all([
    engine.query<{ groupDimList?: List<Dimension> }>(`prov/account/${accountId}/bill/dims`, body, accessId),
    // Whoever shares an account has tags of their own.
    accessId ? [] : readVirtualTags(engine),
  ]);
  const tags = virtualTags.map(({ key, values }) => ({ key, values: (values ?? []).map(({ value }) => value) }));
  const dimensions = (groupDimList ?? []).filter(({ groupBy }) => groupBy !== 'total' && groupBy !== 'vtag');
  return tags.length > 0 ? [...dimensions, { groupBy: 'vtag', tags }] : dimensions;
}

const COMPARE = 'Compare with what qan_bill_dims lists: filters take a key, not what it is alsoCalled';

interface Narrowed extends Asked {
  groupBy?: string | undefined;
  filters: readonly DimensionFilter[];
  tag?: DimensionFilter | undefined;
}

/** What the answer leaves out though it was asked for. */
export async function missedIn(
  engine: EngineClient,
  accountId: string,
  found: readonly unknown[],
  asked: Narrowed,
): Promise<{
  nothingMatches?: string;
  notFound?: string;
  notInBillsYet?: string[];
  tagAlsoWritten?: string;
  onlyTaggedSince?: string;
}> {
  const keys = [asked.groupBy ?? '', ...asked.filters.map(({ key }) => key)];
  const tags = asked.tag ? [...keys, `tag::${asked.tag.key}`] : keys;
  const [wrong, open, otherwise, tagged] = await Promise.all([
    misspelt(engine, accountId, found, asked),
    unwritten(engine, keys, accountId),
    writtenOtherwise(engine, tags, [{ id: accountId }], asked),
    taggedSince(tags, asked, readTagged(engine, accountId, asked.accessId)),
  ]);
  return { ...wrong, ...open, ...otherwise, ...tagged };
}

/** A value that the bills write otherwise must not pass for something that cost nothing, alone or beside others. */
async function misspelt(
  engine: EngineClient,
  accountId: string,
  found: readonly unknown[],
  asked: Narrowed,
): Promise<{ nothingMatches?: string; notFound?: string }> {
  const filters = [...asked.filters, ...(asked.tag ? [{ ...asked.tag, key: `tag::${asked.tag.key}` }] : [])];
  if (found.length === 0) return filters.length > 0 ? { nothingMatches: `The filters leave nothing. ${COMPARE}` } : {};
  // All would pass for what lacks a tag that there isn't.
  const doubtful = filters.filter(({ values }) => values.length > 1 || values.includes(VTAG_UNASSIGNED_SENTINEL));
  if (doubtful.length === 0) return {};
  // What was found is right without it.
  const dimensions = await readDimensions(engine, accountId, asked).catch(() => []);
  const missing = doubtful.flatMap(({ key, values }) => {
    const [groupBy, tag] = key.split('::');
    const { groups, tags } = dimensions.find(dimension => dimension.groupBy === groupBy) ?? {};
    if (tag && tags && !tags.some(each => each.key === tag)) return key;
    const known = tag ? tags?.find(each => each.key === tag)?.values : groups?.map(group => group.key);
    return known ? values.filter(value => value !== VTAG_UNASSIGNED_SENTINEL && !known.includes(value)) : [];
  });
  return missing.length > 0 ? { notFound: `No costs are written as "${missing.join('", "')}". ${COMPARE}` } : {};
}
