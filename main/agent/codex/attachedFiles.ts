import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { AgentFilePayload } from '#bridge/agent.ts';
import { makeTurnFolder } from '../localTools/turnFolders.ts';

/** A name that stays in its folder, whatever the user's file is called. */
function fileName(name: string | undefined, index: number): string {
  const fallback = `file-${index}`;
  return `${index}-${(name || fallback).replace(/[^\w.-]+/g, '_') || fallback}`;
}

export interface AttachedFiles {
  /** For the end of the prompt. */
  note: string;
  remove: () => Promise<void>;
}

/** Documents can't be sent to Codex: it reads them from a folder that lasts as long as the turn. */
export async function attachFiles(docs: AgentFilePayload[]): Promise<AttachedFiles> {
  if (docs.length === 0) return { note: '', remove: async () => {} };
  const { path: folder, remove } = await makeTurnFolder('codex-attach');
  try {
    const paths = docs.map(({ name }, index) => join(folder, fileName(name, index)));
    await Promise.all(docs.map(({ data }, index) => writeFile(paths[index]!, Buffer.from(data, 'base64'))));
    const instruction =
      'The user attached these local files. Open and read them with your file tools before you answer.';
    return { note: `\n\n---\n${instruction}\n${paths.map(path => `- ${path}`).join('\n')}`, remove };
  } catch (error) {
    console.warn('[agent] Attached documents could not be written:', error);
    await remove();
    return { note: '', remove };
  }
}
