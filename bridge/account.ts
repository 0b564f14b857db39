/*
 * Declares one request that takes no arguments and answers with a `FileResult`.
 */
import type { FileResult } from './results.ts';
import { request, returns } from './table.ts';

export const account = {
  exportYaml: request('account:export-yaml', [], returns<FileResult>()),
};
