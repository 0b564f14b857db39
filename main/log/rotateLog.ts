import { existsSync, renameSync, statSync } from 'node:fs';

/**
 * Moves a log file (its name ends in ".log") aside once it is larger than `maxBytes`: "x.log" becomes "x.1.log",
 * that one "x.2.log", and so on; what passes `keep` is lost. It never fails.
 */
export function rotateLog(file: string, maxBytes: number, keep: number): void {
  const older = (index: number) => file.replace(/\.log$/, `.${index}.log`);
  try {
    if (statSync(file).size <= maxBytes) return;
    for (let index = keep - 1; index >= 1; index--) {
      if (existsSync(older(index))) renameSync(older(index), older(index + 1));
    }
    renameSync(file, older(1));
  } catch {
    // A log that can't be moved goes on growing.
  }
}
