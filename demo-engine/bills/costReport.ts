import { hash } from 'node:crypto';
import { posix } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { unzipSync } from 'fflate';
import { z } from 'zod';
import type { AccountRecord } from '../records.ts';
import { EngineError, invalid } from '../router.ts';
import type { EnteredCharge } from './enteredCharges.ts';

/** Of all files of an archive together, in bytes. */
const unpackedLimit = 300 * 1024 * 1024;

/**
 * Reads a cost and usage report, a CSV file or a ZIP that holds its parts. Lines of other accounts are left out, and these are
 * named. What can't be read is refused as a whole: a month that lacks some of its lines would look like a cheap one.
 */
export async function readCostReport(
  name: string,
  content: Buffer,
  { credentials, currency }: Pick<AccountRecord, 'credentials' | 'currency'>,
): Promise<{ charges: EnteredCharge[]; otherAccounts: string[] }> {
  const awsAccountId = awsAccountOf({ credentials });
  const otherAccounts = new Set<string>();
  const charges = new Map<string, EnteredCharge>();
  const lines = new Map<string, string>();
  const counts = new Map<string, number>();
  for (const part of reportParts(name, content)) {
    // One after the other, so that only one is unfolded at a time.
    refuseVersions(part.name, await readPart(part, { awsAccountId, currency, otherAccounts }, charges), lines, counts);
  }
  if (charges.size === 0) {
    const others = otherAccounts.size > 0 ? `, but of ${[...otherAccounts].join(', ')}` : '';
    throw invalid(`The report holds no charges of the account ${awsAccountId}${others}`);
  }
  return { charges: inWholeCents([...charges.values()]), otherAccounts: [...otherAccounts] };
}

/** AWS shows it as 1234-5678-9012, but leaves out the lines in its reports. */
export const awsAccountOf = ({ credentials }: Pick<AccountRecord, 'credentials'>): string =>
  credentials?.['awsAccountId']?.replace(/\D/g, '') ?? '';

/** AWS numbers the parts of a large report. One without those before it would take their place. */
function refuseIncomplete(paths: readonly string[]): void {
  const numbered = paths.flatMap(path => {
    const [, report, number] = /^(.*-)(0\d{4})\b.*\.csv$/i.exec(path) ?? [];
    return report ? [{ report, number: Number(number) }] : [];
  });
  const isThere = (report: string, number: number) =>
    numbered.some(each => each.report === report && each.number === number);
  if (numbered.every(({ report, number }) => number <= 1 || isThere(report, number - 1))) return;
  throw invalid('Nothing was changed: this is one part of a report. Pack all of its parts into a ZIP file');
}

/**
 * A preliminary report and the final one have most lines in common, but for their amounts; the parts of one report hardly any.
 * `known` says in which part a line stands, `counts` how many each has.
 */
function refuseVersions(
  name: string,
  lines: ReadonlySet<string>,
  known: Map<string, string>,
  counts: Map<string, number>,
): void {
  const common = new Map<string, number>();
  for (const line of lines) {
    const other = known.get(line);
    if (other === undefined) known.set(line, name);
    else common.set(other, (common.get(other) ?? 0) + 1);
  }
  for (const [other, count] of common) {
    if (count * 2 <= Math.min(lines.size, counts.get(other)!)) continue;
    throw invalid(`Nothing was changed: "${other}" and "${name}" are versions of one report. Pack the final one alone`);
  }
  counts.set(name, lines.size);
}

/** Adds a part's lines to the charges, by what is charged on which day. Returns what each line is for. */
async function readPart(
  { name, text }: Part,
  { awsAccountId, currency, otherAccounts }: { awsAccountId: string; currency: string; otherAccounts: Set<string> },
  charges: Map<string, EnteredCharge>,
): Promise<Set<string>> {
  const lines = new Set<string>();
  const copies = new Set<string>();
  const rows = csvRows(text());
  const head = rows.next().value?.cells ?? [];
  // The columns are called lineItem/UsageStartDate or line_item_usage_start_date.
  const places = new Map(head.map((title, index) => [title.replace(/[^a-z]/gi, '').toLowerCase(), index]));
  if (!places.has('lineitemusagestartdate') || !places.has('lineitemunblendedcost')) {
    throw invalid(`${name ? `"${name}"` : 'This'} is no cost and usage report`);
  }
  const lasting = head.flatMap((title, index) => (changing.test(title) ? [] : [index]));
  let count = 0;
  for (const { line, cells } of rows) {
    // Lets the engine answer others meanwhile.
    if (++count % 5_000 === 0) await setImmediate();
    const refusal = (problem: string) =>
      invalid(`Nothing was changed. Line ${line}${name && ` of "${name}"`}: ${problem}`);
    if (cells.length !== head.length) throw refusal(`${cells.length} columns instead of ${head.length}`);
    const cell: CellOf = title => cells[places.get(title) ?? -1] ?? '';
    const amount = (title: string) => {
      const written = cell(title).trim();
      if (!/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(written)) throw refusal(`"${written}" is no amount`);
      return Number(written);
    };
    const owner = cell('lineitemusageaccountid');
    if (owner !== awsAccountId) {
      if (owner && Number(cell('lineitemunblendedcost'))) otherAccounts.add(owner);
      continue;
    }
    // Lines have ids. Who puts files together by hand easily takes one twice.
    if (cell('identitylineitemid')) {
      const copy = hash('sha1', cells.join('\n'));
      if (copies.has(copy)) continue;
      copies.add(copy);
    }
    // A month also bills what was used or refunded in another, whose own bill stays as it is.
    const month = cell('billbillingperiodstartdate').slice(0, 7);
    const used = cell('lineitemusagestartdate').slice(0, 10);
    const day = used.startsWith(month) ? used : `${month}-01`;
    if (!z.iso.date().safeParse(day).success) throw refusal(`"${day}" is no day`);
    const billedIn = cell('lineitemcurrencycode') || currency;
    if (billedIn !== currency) throw refusal(`its cost is in ${billedIn}, but those of the account are in ${currency}`);
    const item = itemOf(cell, awsAccountId);
    const { service_name, region_code, resource_id, charge_code, order_type } = item;
    const key = [day, service_name, region_code, resource_id, charge_code, order_type].join('\n');
    let charge = charges.get(key);
    // Some reports lack the column.
    const isPreliminary = places.has('billinvoiceid') && !cell('billinvoiceid');
    if (!charge) charges.set(key, (charge = { day, price: 0, invoice: 0, quantity: 0, item, isPreliminary }));
    const cost = amount('lineitemunblendedcost') * 100;
    charge.invoice += cost;
    charge.price += (cell('pricingpublicondemandcost') ? amount('pricingpublicondemandcost') * 100 : 0) || cost;
    charge.quantity += cell('lineitemusageamount') ? amount('lineitemusageamount') : 0;
    lines.add(hash('sha1', lasting.flatMap(index => cells[index] || []).join('\n')));
  }
  return lines;
}

/** Columns that the final version of a report fills otherwise than a preliminary one. */
const changing = /^(identity|bill)|^(?!resource).*(cost|rate|amount|fee|factor|quantity)$/i;

type CellOf = (title: string) => string;

function itemOf(cell: CellOf, awsAccountId: string): EnteredCharge['item'] {
  const code = cell('lineitemproductcode') || 'Other';
  const service = cell('productproductname') || code;
  const region = cell('productregion') || cell('productregioncode') || 'global';
  const usage = cell('lineitemusagetype') || 'Usage';
  const resource = cell('lineitemresourceid') || usage;
  return {
    service_code: service,
    service_name: service,
    region_code: region,
    region_name: region,
    resource_id: resource,
    resource_name: resource.split(/[/:]/).at(-1) || resource,
    resource_type_code: code,
    resource_type_name: service,
    mrn: `mrn:${awsAccountId}:${code}:${region}:${resource}`,
    charge_code: usage,
    charge_name: cell('lineitemlineitemdescription') || usage,
    unit: cell('pricingunit') || 'units',
    order_type: cell('lineitemlineitemtype') || 'Usage',
    sub_account: awsAccountId,
    // The next report is expected to tell of it, too.
    cadence: 'day',
    last_day: '2999-12-31',
  };
}

/** What is left of a cent goes on to the next charge of the month, service by service, so that they add up to what they cost. */
function inWholeCents(charges: readonly EnteredCharge[]): EnteredCharge[] {
  const byService = [...Map.groupBy(charges, ({ item }) => item.service_code).values()].flat();
  return [...Map.groupBy(byService, ({ day }) => day.slice(0, 7)).values()].flatMap(month => {
    const [price, invoice] = [carriedOn(), carriedOn()];
    return month.map(charge => ({ ...charge, price: price(charge.price), invoice: invoice(charge.invoice) }));
  });
}

function carriedOn(): (cents: number) => number {
  let [exact, given] = [0, 0];
  return cents => {
    exact += cents;
    const whole = Math.round(exact) - given;
    given += whole;
    return whole;
  };
}

type Part = { name: string; text: () => string };

/** The CSV files of a report. A large one comes in several, each with its own head, and often each in a ZIP file of its own. */
function reportParts(name: string, content: Buffer): Part[] {
  if (!/\.zip$/i.test(name)) {
    refuseIncomplete([name]);
    return [{ name: '', text: () => content.toString('utf8') }];
  }
  let unpacked = 0;
  const unread: string[] = [];
  const unpack = (archive: Uint8Array, wanted: RegExp) => {
    const files = unzipSync(archive, {
      filter({ name: path, originalSize }) {
        // Some systems add a file of their own beside each.
        if (/(^|\/)(\._|__MACOSX\/)/.test(path)) return false;
        if (/\.csv\.gz$/i.test(path)) unread.push(path);
        if (!wanted.test(path)) return false;
        unpacked += originalSize;
        if (unpacked > unpackedLimit) throw invalid('The ZIP file holds more than 300 MB');
        return true;
      },
    });
    return Object.entries(files).map(([path, bytes]) => ({ path, bytes }));
  };
  try {
    const files = unpack(content, /\.(csv|zip)$/i).flatMap(file => {
      if (!/\.zip$/i.test(file.path)) return [file];
      const folder = posix.dirname(file.path);
      return unpack(file.bytes, /\.csv$/i).map(({ path, bytes }) => ({ path: posix.join(folder, path), bytes }));
    });
    // What was unpacked often lies beside its archive.
    const lacking = unread.find(path => !files.some(file => `${file.path}.gz` === path));
    if (lacking) throw invalid(`Nothing was changed: unpack "${lacking}" first`);
    // Who has downloaded a report twice packs both.
    const parts = new Map(files.map(file => [hash('sha1', file.bytes), file]));
    if (parts.size === 0) throw invalid('The ZIP file holds no CSV file');
    refuseIncomplete(files.map(({ path }) => path));
    return Array.from(parts.values(), ({ path, bytes }) => ({
      name: path,
      text: () => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('utf8'),
    }));
  } catch (error) {
    throw error instanceof EngineError ? error : invalid('The ZIP file cannot be read', error);
  }
}

type CsvRow = { line: number; cells: string[] };

/** The lines of a CSV file, as they stand; quoted cells may hold commas, quotes and line ends. */
function* csvRows(text: string): Generator<CsvRow, undefined> {
  let [row, line]: [CsvRow, number] = [{ line: 1, cells: [] }, 1];
  for (const [, quoted, plain = '', end] of text
    .replace(/^\uFEFF/, '')
    .matchAll(/(?:"([^"]*(?:""[^"]*)*)"|([^",\r\n]*))(,|\r?\n|$)/g)) {
    row.cells.push(quoted?.replaceAll('""', '"') ?? plain);
    if (quoted?.includes('\n')) line += quoted.split('\n').length - 1;
    if (end === ',') continue;
    if (row.cells.some(Boolean)) yield row;
    line += 1;
    row = { line, cells: [] };
  }
}
