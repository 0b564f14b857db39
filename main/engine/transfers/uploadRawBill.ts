/*
 * Sends a bill file that the user picks to the engine as a hand-written multipart form. The form
 * is preamble, file chunks and epilogue, so its length is known before the first byte leaves and
 * the file is never held in memory whole. Each time a body is asked for, a new generator reads the
 * same open file from its start. Failures from opening the file onward come back as a result, not
 * as an exception.
 */
import { randomInt } from 'node:crypto';
import { open } from 'node:fs/promises';
import { basename } from 'node:path';
import { Readable } from 'node:stream';
import type { UploadProgress, UploadResult } from '#bridge/bills.ts';
import { pathTo } from '#common/pathTo.ts';
import { isWorkspaceReadOnly } from '#common/workspaceRules.ts';
import { desktop } from '../../desktop.ts';
import { failureText } from '#common/failureText.ts';
import { exchange } from '../apiProxy.ts';
import { resolveTarget } from '../engineTarget.ts';
import { envelopeOf, MOST_BYTES_OF_OWN, OwnFault, readEngineAnswer, receiveInMemory } from '../fetchApi.ts';
import { dialogParent } from './saveDownload.ts';

const CHUNK_BYTES = 256 * 1024;
const MOST_STILL_MS = 600_000;

const FILTERS = [
  { name: 'CUR files', extensions: ['zip', 'csv'] },
  { name: 'All files', extensions: ['*'] },
];

/** Lets the user pick a raw bill file and streams it to the engine as a form with one part. */
export async function handleUploadRawBill(
  accountId: string,
  report: (progress: UploadProgress) => void,
): Promise<UploadResult> {
  const { workspace, baseUrl, error: problem } = resolveTarget();
  // This check and the next come before the dialog, so nobody picks a file that can't be sent.
  if (isWorkspaceReadOnly(workspace)) return { ok: false, error: 'remote workspace is read-only' };
  if (!baseUrl) return { ok: false, error: `${problem}; upload unavailable` };
  const path = await desktop().openDialog(dialogParent(), { title: 'Choose bill files to upload', filters: FILTERS });
  if (!path) return { ok: false, canceled: true };

  try {
    // The file stays open, so that its size and its content are the same file's.
    await using file = await open(path).catch((error: Error) => {
      throw new Error(error.message || 'Failed to read the file', { cause: error });
    });
    const { size: total } = await file.stat();
    const fileName = basename(path);
    // Nothing searches the file for this line; the time and a random number make a clash with its
    // content improbable.
    const boundary = `----QanUpload${Date.now().toString(16)}${randomInt(1_000_000_000).toString(16)}`;
    // A quote or line break would end the quoted value or the header early: a"b.csv travels as
    // a%22b.csv.
    const quotedName = fileName.replaceAll('"', '%22').replaceAll('\r', '%0D').replaceAll('\n', '%0A');
    const preamble = Buffer.from(
      `--${boundary}\r\nContent-Disposition: form-data; name="file"; filename="${quotedName}"\r\n` +
        'Content-Type: application/octet-stream\r\n\r\n',
    );
    const epilogue = Buffer.from(`\r\n--${boundary}--\r\n`);

    // Shared by all generators of this upload: a repeated sending reports no percentages, so the
    // progress doesn't count up twice.
    let isFirstSending = true;
    async function* content(moved: () => void) {
      const reportsPercent = isFirstSending;
      isFirstSending = false;
      let percent = -1;
      yield preamble;
      // An empty file skips the loop, so the division by total never meets a zero.
      for (let loaded = 0; loaded < total;) {
        // A buffer of its own for each chunk: the earlier ones may still be on their way.
        const length = Math.min(CHUNK_BYTES, total - loaded);
        const { buffer, bytesRead } = await file.read({ buffer: Buffer.allocUnsafeSlow(length), position: loaded });
        // Content-Length has promised total bytes, so a shorter body can't be completed. Bytes
        // appended meanwhile aren't read.
        if (bytesRead === 0) throw new OwnFault('The file has become shorter while it was sent');
        yield buffer.subarray(0, bytesRead);
        loaded += bytesRead;
        moved();
        const now = Math.floor((loaded / total) * 100);
        // A report goes out only when the whole percent changes: of 100 MiB a full chunk is 0.25
        // %, so about every fourth one reports.
        if (reportsPercent && now !== percent) report({ loaded, total, processing: false });
        percent = now;
      }
      yield epilogue;
      report({ loaded: total, total, processing: true });
    }

    const request = {
      method: 'POST',
      path: pathTo`/v1/qan/prov/account/${accountId}/raw/file`,
      auth: true,
      mutation: true,
    } as const;
    // Preamble and epilogue are buffers, so their lengths count bytes, not characters, as the
    // header needs.
    const headers = {
      'Content-Type': `multipart/form-data; boundary=${boundary}`,
      'Content-Length': String(preamble.length + total + epilogue.length),
    };
    const answer = await exchange(
      request,
      {
        content: moved => ({ headers, body: Readable.from(content(moved)) }),
        mostStillMs: MOST_STILL_MS,
        receive: response => receiveInMemory(response, MOST_BYTES_OF_OWN),
      },
      { workspaceId: workspace.id },
    );
    const { status, data } = 'pieces' in answer ? readEngineAnswer(answer, true) : answer;
    const { code, error } = envelopeOf(data);
    if (status >= 400) return { ok: false, error: error?.message || `Upload failed (HTTP ${status})` };
    // An answer with a status below 400 can still carry a failure: a nonzero code in its envelope
    // counts as one.
    if (code) return { ok: false, error: error?.message || `Upload failed (code ${code})` };
    return { ok: true, fileName };
  } catch (error) {
    return { ok: false, error: failureText(error) };
  }
}
