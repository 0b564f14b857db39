import { unzipSync } from 'fflate';
import { invalid } from '../router.ts';
import type { EnteredCharge } from './enteredCharges.ts';

const unpackedLimit = 500 * 1024 * 1024;

/**
 * Reads a cost and usage report, a CSV file or a ZIP that holds it. Lines of other accounts are left out, so that a file
 * that isn't this account's changes nothing.
 */
export function readCostReport(name: string, content: Buffer, awsAccountId: string): EnteredCharge[] {
  const [head, ...lines] = csvRows(reportText(name, content));
  // The columns are called lineItem/UsageStartDate or line_item_usage_start_date.
  const places = new Map(head?.map((title, index) => [title.replace(/[^a-z]/gi, '').toLowerCase(), index]));
  if (!places.has('lineitemusagestartdate') || !places.has('lineitemunblendedcost')) {
    throw invalid('This is no cost and usage report');
  }
  const charges = new Map<string, EnteredCharge>();
  for (const line of lines) {
    const cell = (title: string) => line[places.get(title) ?? -1] ?? '';
    const day = cell('lineitemusagestartdate').slice(0, 10);
    if (cell('lineitemusageaccountid') !== awsAccountId || !/^\d{4}-\d{2}-\d{2}$/.test(day)) continue;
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
    const cost = amountOf(cell('lineitemunblendedcost'));
    charge.invoice += cost;
    charge.price += amountOf(cell('pricingpublicondemandcost')) || cost;
    charge.quantity += amountOf(cell('lineitemusageamount'));
  }
  return Array.from(charges.values(), charge => ({
    ...charge,
    price: Math.round(charge.price * 100),
    invoice: Math.round(charge.invoice * 100),
  }));
}

const amountOf = (text: string) => {
  const amount = Number(text);
  return Number.isFinite(amount) ? amount : 0;
};

function reportText(name: string, content: Buffer): string {
  if (!/\.zip$/i.test(name)) return content.toString('utf8');
  try {
    const files = unzipSync(content, {
      filter: file => /\.csv$/i.test(file.name) && file.originalSize <= unpackedLimit,
    });
    const [report] = Object.values(files);
    if (report) return Buffer.from(report).toString('utf8');
  } catch (error) {
    throw invalid('The ZIP file cannot be read', error);
  }
  throw invalid('The ZIP file holds no CSV file');
}

/** The lines of a CSV file; quoted cells may hold commas, quotes and line ends. */
function csvRows(text: string): string[][] {
  const rows: string[][] = [[]];
  for (const [, quoted, plain = '', end] of text
    .replace(/^\uFEFF/, '')
    .matchAll(/(?:"((?:[^"]|"")*)"|([^",\r\n]*))(,|\r?\n|$)/g)) {
    rows.at(-1)!.push(quoted?.replaceAll('""', '"') ?? plain);
    if (end !== ',') rows.push([]);
  }
  return rows.filter(row => row.some(Boolean));
}
