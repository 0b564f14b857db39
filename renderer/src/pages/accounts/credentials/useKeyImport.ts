import { useEffect, useRef } from 'react';

export interface KeyFileRules {
  /** With its dot, in lower case. */
  ending: string;
  maxBytes: number;
}

/** Why a file isn't read. */
type KeyFileProblem = 'wrongFile' | 'tooLarge' | 'unreadable';

async function readKeyFile(files: readonly File[], { ending, maxBytes }: KeyFileRules): Promise<string> {
  const [file, ...more] = files;
  const refuse = (problem: KeyFileProblem, cause?: unknown) => new Error(problem, { cause });
  if (!file || more.length > 0 || !file.name.toLowerCase().endsWith(ending)) throw refuse('wrongFile');
  if (file.size > maxBytes) throw refuse('tooLarge');
  try {
    return await file.text();
  } catch (error) {
    throw refuse('unreadable', error);
  }
}

/** Reads chosen or dropped key files. The user's latest action wins over a file that is still being read. */
export function useKeyImport(rules: KeyFileRules) {
  const generation = useRef(0);
  /** Drops the file that is still being read. */
  const supersede = () => void (generation.current += 1);
  useEffect(() => supersede, []);

  /** `fail` gets a `KeyFileProblem` or what `take` has thrown. */
  const importFile = async (
    files: readonly File[],
    take: (text: string, fileName: string) => void,
    fail: (code: string) => void,
  ) => {
    supersede();
    const mine = generation.current;
    const isLatest = () => mine === generation.current;
    try {
      const text = await readKeyFile(files, rules);
      if (isLatest()) take(text, files[0]!.name);
    } catch (error) {
      if (isLatest()) fail((error as Error).message);
    }
  };
  return { importFile, supersede };
}
