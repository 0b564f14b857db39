import type { Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';

/** Tables, lists of tasks and the like. "~5 to ~10 minutes" strikes nothing through: that takes two tildes. */
export const gfm: NonNullable<Options['remarkPlugins']>[number] = [remarkGfm, { singleTilde: false }];
