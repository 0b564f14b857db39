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
    const rows = csvRows(part.text());
    const head = rows.next().value?.cells ?? [];
    // The columns are called lineItem/UsageStartDate or line_item_usage_start_date.
    const places = new Map(head.map((title, index) => [title.replace(/[^a-z]/gi, '').toLowerCase(), index]));
    if (!places.has('lineitemusagestartdate') || !places.has('lineitemunblendedcost')) {
      throw invalid(`${part.name ? `"${part.name}"` : 'This'} is no cost and usage report`);
    }
    let count = 0;
    for (const { line, cells } of rows) {
      // Others are answered meanwhile.
      // oxlint-disable-next-line no-await-in-loop -- to let them in between
      if (++count % 20_000 === 0) await setImmediate();
      const refusal = (problem: string) => invalid(`Line ${line}${part.name && ` of "${part.name}"`}: ${problem}`);
      if (cells.length !== head.length) throw refusal(`${cells.length} columns instead of ${head.length}`);
      const cell = (title: string) => cells[places.get(title) ?? -1] ?? '';
      const amount = (title: string) => {
        const text = cell(title).trim();
        if (!/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text)) throw refusal(`"${text}" is no amount`);
        return Number(text);
      };
      if (cell('lineitemusageaccountid') !== awsAccountId) continue;
      const day = cell('lineitemusagestartdate').slice(0, 10);
      if (!z.iso.date().safeParse(day).success) throw refusal(`"${day}" is no day`);
      const code = cell('lineitemproductcode') || 'Other';
      const service = cell('productproductname') || code;
      const region = cell('productregion') || cell('productregioncode') || 'global';
      const usage = cell('lineitemusagetype') || 'Usage';
      const resource = cell('lineitemresourceid') || usage;
      const key = [day, service, region, resource, usage].join('\n');
      let charge = charges.get(key);
      if (!charge) {
        charge = {
          day,
          price: 0,
          invoice: 0,
          quantity: 0,
          item: {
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
          },
        };
        charges.set(key, charge);
      }
      const cost = amount('lineitemunblendedcost') * 100;
      charge.invoice += cost;
      charge.price += (cell('pricingpublicondemandcost') ? amount('pricingpublicondemandcost') * 100 : 0) || cost;
      charge.quantity += cell('lineitemusageamount') ? amount('lineitemusageamount') : 0;
    }
  }
  if (charges.size === 0) throw invalid(`The report holds no charges of the account ${awsAccountId}`);
  return inWholeCents([...charges.values()]);
}

/** What is left of a cent goes on to the next charge of the month, service by service, so that they add up to what they cost. */
function inWholeCents(charges: readonly EnteredCharge[]): EnteredCharge[] {
  const placeOf = ({ day, item }: EnteredCharge) => `${item.service_code}\n${day}`;
  const sorted = charges.toSorted((one, other) => placeOf(one).localeCompare(placeOf(other)));
  return [...Map.groupBy(sorted, ({ day }) => day.slice(0, 7)).values()].flatMap(month => {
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
    .matchAll(/(?:"((?:[^"]|"")*)"|([^",\r\n]*))(,|\r?\n|$)/g)) {
    row.cells.push(quoted?.replaceAll('""', '"') ?? plain);
    if (quoted?.includes('\n')) line += quoted.split('\n').length - 1;
    if (end === ',') continue;
    if (row.cells.some(Boolean)) yield row;
    line += 1;
    row = { line, cells: [] };
  }
}
