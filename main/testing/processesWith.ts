import { execFileSync } from 'node:child_process';

/** The ids of the processes whose command or environment holds the text. */
export const processesWith = (text: string): number[] =>
  execFileSync('ps', ['axeww', '-o', 'pid=,command='], { encoding: 'utf8', maxBuffer: 64 * 1024 * 1024 })
    .split('\n')
    .filter(line => line.includes(text))
    .map(line => Number.parseInt(line, 10));
