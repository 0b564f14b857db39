/*
 * Manages the buckets that a user has bills written to, and hands out the files in them. Settings
 * pass `tryBucket` before they are stored, and every record goes through `shown` on its way out,
 * which hides the secret key. Files are built anew for each request by `filesIn`, both for listing
 * and for download. A download takes two steps: an authorised call creates a signed address, and
 * an open route then checks the signature instead of the caller.
 */
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { z } from 'zod';
import { type Caller, ownAccount, ownerOf, ownRecord, ownRecords } from '../access.ts';
import { billFilesOf, type BillFile } from '../billFiles.ts';
import type { Engine } from '../engine.ts';
import {
  addRecord,
  type BillExportRecord,
  changeRecord,
  findRecord,
  listRecords,
  removeRecords,
  type Stored,
} from '../records.ts';
import { EngineError, fileAnswer, forbidden, notFound, route, type Route } from '../router.ts';
import { text } from './inputs.ts';

/**
 * Trimming comes before the length check, so a value of spaces alone counts as missing.
 */
const needed = (name: string) => z.string().trim().min(1, `${name} is missing`);

const configuration = z.object({
  name: needed('The name'),
  provider: z.enum(['AlibabaCloud', 'TencentCloud', 'HuaweiCloud', 'Volcengine', 'BaiduCloud', 'AWS']),
  accessKey: needed('The access key'),
  secretKey: needed('The secret key'),
  region: needed('The region'),
  bucket: needed('The bucket'),
  filePrefix: text,
  folderName: text,
});

/**
 * `pageCount` is the number of files on a page, not a number of pages.
 */
const listing = z.object({
  pageCount: z.number().int().min(1).max(1000),
  nextToken: text,
  prefix: text,
  accountId: text,
});

const all = '/v1/qan/export/bill';
/**
 * `as const` keeps the literal path as the type; as a plain string it would no longer show the
 * router's types that there is an `exportId`.
 */
const one = `${all}/:exportId` as const;

/** Stands in the place of a secret, which never leaves the engine again. */
const mask = '******';

/** Buckets of the user's own, and the raw bills that are written into them. */
export const billExports: Route[] = [
  route('GET', all, { query: z.object({ accountId: text }) }, async call => {
    const records = await ownRecords(call, 'billExport');
    const { accountId } = call.query;
    return {
      billExportList: records.filter(({ data }) => !accountId || data.accountIds.includes(accountId)).map(shown),
    };
  }),

  route('PUT', all, { body: configuration }, async call => {
    // The bucket is tried before anything is stored, so a refused configuration leaves no record
    // behind.
    tryBucket(call.body);
    const added = { ...call.body, accountIds: [], written: {} };
    const options = { owner: ownerOf(call) };
    return { billExport: shown(await addRecord(call.engine.database, 'billExport', added, options)) };
  }),

  route('POST', one, { body: configuration.extend({ accountIds: z.array(z.string()).default([]) }) }, async call => {
    const { id, data } = await ownExport(call, call.params.exportId);
    // One that was chosen earlier may be gone meanwhile.
    const added = call.body.accountIds.filter(accountId => !data.accountIds.includes(accountId));
    await Promise.all(added.map(accountId => ownAccount(call, accountId)));
    // A client that edits other fields sends back the mask it was shown, which means that the
    // secret is unchanged. The stored key has to be put in before `tryBucket`, or the mask would
    // be tried and saved as the key.
    const secretKey = call.body.secretKey === mask ? data.secretKey : call.body.secretKey;
    const change = { ...call.body, secretKey };
    tryBucket(change);
    await changeRecord(call.engine.database, 'billExport', id, change);
    return { billExport: shown(await ownExport(call, id)) };
  }),

  route('DELETE', one, {}, async call => {
    const { id } = await ownExport(call, call.params.exportId);
    await removeRecords(call.engine.database, 'billExport', [id]);
  }),

  route('POST', `${one}/files`, { body: listing }, async call => {
    const { pageCount, nextToken, prefix, accountId } = call.body;
    const record = await ownExport(call, call.params.exportId);
    const files = (await filesIn(call.engine, record, accountId)).filter(({ key }) => key.startsWith(prefix));
    // The first request has a word in place of a number.
    const start = Number(nextToken) || 0;
    // The token is the index of the next file. With 25 files and 10 to a page, the answers carry
    // '10', '20' and then an empty token, which ends the listing.
    const end = start + pageCount;
    return {
      billExportFileList: files.slice(start, end).map(({ key, name, modified, storageClass, eTag, content }) => ({
        key,
        shortKey: name,
        billExportId: record.id,
        storageClass,
        size: Buffer.byteLength(content),
        lastModified: modified,
        eTag,
      })),
      nextToken: end < files.length ? String(end) : '',
    };
  }),

  route('GET', `${one}/files/url`, { query: z.object({ fileKey: z.string() }) }, async call => {
    const { id } = await ownExport(call, call.params.exportId);
    const { fileKey } = call.query;
    // The file itself is not needed yet; the call makes a missing one fail here instead of when
    // the address is opened.
    await fileIn(call.engine, id, fileKey);
    // Five minutes in milliseconds, 300,000. The time is signed along with the rest, so altering
    // it in the address invalidates the signature.
    const until = Date.now() + 5 * 60_000;
    const query = new URLSearchParams({ fileKey, until: String(until), signature: sign(id, fileKey, until) });
    return { url: `http://127.0.0.1:${call.engine.settings.port}/buckets/${id}?${query.toString()}` };
  }),

  // Stands where the provider's storage would: whoever has the address gets the file, for a while.
  route(
    'GET',
    '/buckets/:exportId',
    { open: true, query: z.object({ fileKey: z.string(), until: z.coerce.number(), signature: z.string() }) },
    async ({ engine, params: { exportId }, query: { fileKey, until, signature } }) => {
      // `timingSafeEqual` throws if the lengths differ, so they are compared first. `until` must
      // be a number again by now: as a string it would be quoted in the signed JSON and give
      // another signature.
      const [given, expected] = [Buffer.from(signature), Buffer.from(sign(exportId, fileKey, until))];
      if (until < Date.now() || given.length !== expected.length || !timingSafeEqual(given, expected)) {
        throw forbidden('This address is no longer valid');
      }
      const { name, content } = await fileIn(engine, exportId, fileKey);
      return fileAnswer(name, 'text/csv; charset=utf-8', content);
    },
  ),
];

/**
 * The key is drawn anew whenever the program starts, so addresses handed out before a restart stop
 * working.
 */
const signingKey = randomBytes(32);
/**
 * Signing the parts as a JSON array keeps their borders: 'a', 'bc' and 'ab', 'c' would be the same
 * text if they were simply joined.
 */
const sign = (...parts: (string | number)[]) =>
  createHmac('sha256', signingKey).update(JSON.stringify(parts)).digest('base64url');

function shown({ id, data: { written: _written, ...data } }: Stored<'billExport'>) {
  // The mask has to follow the spread, or the real key would overwrite it.
  return { id, ...data, secretKey: mask };
}

const ownExport = (call: Caller, id: string) => ownRecord(call, 'billExport', id, 'Bucket');

/** The files of one account, or of all. */
async function filesIn(engine: Engine, record: Stored<'billExport'>, accountId = ''): Promise<BillFile[]> {
  const { database } = await engine.ready();
  const accounts = (await listRecords(database, 'account')).filter(({ id }) => !accountId || id === accountId);
  // The files keep the order of the accounts, whichever is ready first. Paging relies on this,
  // since a token is only an index into the list.
  return (await Promise.all(accounts.map(account => billFilesOf(database, record, account)))).flat();
}

async function fileIn(engine: Engine, exportId: string, key: string): Promise<BillFile> {
  const record = await findRecord(engine.database, 'billExport', exportId);
  const file = record && (await filesIn(engine, record)).find(candidate => candidate.key === key);
  if (!file) throw notFound('File');
  return file;
}

/** Reaches for the bucket as the provider would let it: what contains "wrong" is refused. */
function tryBucket(record: Omit<BillExportRecord, 'accountIds' | 'written'>): void {
  const { provider, accessKey, secretKey, region, bucket } = record;
  // It always throws, so the checks below end at the first one that fails, the keys before the
  // bucket.
  const refuse = (message: string, providerCode: string) => {
    throw new EngineError(message, {
      status: 400,
      details: { provider, operation: 'ListObjects', status: 403, providerCode, providerMessage: message },
    });
  };
  if (/wrong/i.test(accessKey + secretKey)) refuse('The provider refused the key of this bucket', 'InvalidAccessKeyId');
  // Names have 3 to 63 characters: lower-case letters, digits, dots and hyphens, with a letter or
  // digit at both ends. 'my-bills' passes, while 'My-bills' and 'ab' are refused.
  if (!/^[a-z0-9][a-z0-9.-]{1,61}[a-z0-9]$/.test(bucket) || /wrong/.test(bucket + region)) {
    refuse(`There is no bucket "${bucket}" in the region "${region}"`, 'NoSuchBucket');
  }
}
