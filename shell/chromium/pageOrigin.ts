import { readPageFile } from '../readPageFile.ts';

/** The page's origin. Nothing listens there: the shell answers the browser's requests before they reach a network. */
export const PAGE_ORIGIN = 'https://tesvo.localhost';

export interface PageAnswer {
  status: number;
  type: string;
  /** In base64, as the debugging protocol wants it. */
  body: string;
}

const NOT_FOUND: PageAnswer = { status: 404, type: 'text/plain', body: '' };

/** Answers for a file of the page's folder. */
export async function answerFromFolder(folder: string, address: string): Promise<PageAnswer> {
  const file = await readPageFile(folder, address);
  return file ? { status: 200, type: file.type, body: file.content.toString('base64') } : NOT_FOUND;
}
