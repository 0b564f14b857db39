import { setImmediate } from 'node:timers/promises';
import { unzipSync } from 'fflate';
import { z } from 'zod';
import { EngineError, invalid } from '../router.ts';
import type { EnteredCharge } from './enteredCharges.ts';

/** Of all files of an archive together, in bytes. */
const unpackedLimit = 300 * 1024 * 1024;

/**
 * Reads a cost and usage report, a CSV file or a ZIP that holds its parts. Lines of other accounts are left out. What can't be
 * read is refused as a whole: a month that lacks some of its lines would look like a cheap one.
 */
export async function readCostReport(name: string, content: Buffer, awsAccountId: string): Promise<EnteredCharge[]> {
  const charges = new Map<string, EnteredCharge>();
  for (const part of reportParts(name, content)) {
    // One after the other, so that only one is unfolded at a time.
    await readPart(part, awsAccountId, charges);
  }
  if (charges.size === 0) throw invalid(`The report holds no charges of the account ${awsAccountId}`);
  return inWholeCents([...charges.values()]);
}

/** Adds a part's lines to the charges, by what is charged on which day. */
async function readPart({ name, text }: Part, awsAccountId: string, charges: Map<string, EnteredCharge>) {
  const rows = csvRows(text());
  const head = rows.next().value?.cells ?? [];
  // The columns are called lineItem/UsageStartDate or line_item_usage_start_date.
  const places = new Map(head.map((title, index) => [title.replace(/[^a-z]/gi, '').toLowerCase(), index]));
  if (!places.has('lineitemusagestartdate') || !places.has('lineitemunblendedcost')) {
    throw invalid(`${name ? `"${name}"` : 'This'} is no cost and usage report`);
  }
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
    if (cell('lineitemusageaccountid') !== awsAccountId) continue;
    const day = cell('lineitemusagestartdate').slice(0, 10);
    if (!z.iso.date().safeParse(day).success) throw refusal(`"${day}" is no day`);
    const item = itemOf(cell, awsAccountId);
    const key = [day, item.service_name, item.region_code, item.resource_id, item.charge_code].join('\n');
    let charge = charges.get(key);
    if (!charge) charges.set(key, (charge = { day, price: 0, invoice: 0, quantity: 0, item }));
    const cost = amount('lineitemunblendedcost') * 100;
    charge.invoice += cost;
    charge.price += (cell('pricingpublicondemandcost') ? amount('pricingpublicondemandcost') * 100 : 0) || cost;
    charge.quantity += cell('lineitemusageamount') ? amount('lineitemusageamount') : 0;
  }
}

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

/** The CSV files of a report. A large one comes in several, each with its own head. */
function reportParts(name: string, content: Buffer): Part[] {
  if (!/\.zip$/i.test(name)) return [{ name: '', text: () => content.toString('utf8') }];
  let unpacked = 0;
  try {
    const files = unzipSync(content, {
      filter({ name: path, originalSize }) {
        // Some systems add a file of their own beside each.
        if (!/\.csv$/i.test(path) || /(^|\/)(\._|__MACOSX\/)/.test(path)) return false;
        unpacked += originalSize;
        if (unpacked > unpackedLimit) throw invalid('The ZIP file holds more than 300 MB');
        return true;
      },
    });
    const parts = Object.entries(files);
    if (parts.length === 0) throw invalid('The ZIP file holds no CSV file');
    return parts.map(([path, bytes]) => ({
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
