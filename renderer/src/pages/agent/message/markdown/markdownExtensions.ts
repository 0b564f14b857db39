import type { Options } from 'react-markdown';
import { lazyPart } from './lazyPart.ts';

type Plugins = NonNullable<Options['remarkPlugins']>;
export interface MarkdownExtension {
  remark: Plugins;
  rehype: Plugins;
}

/** Formulas between double dollar signs; a single one is an amount. */
export const mathExtension = lazyPart<MarkdownExtension>(async () => {
  const [{ default: remarkMath }, { default: rehypeKatex }] = await Promise.all([
    import('remark-math'),
    import('rehype-katex'),
    import('katex/dist/katex.min.css'),
  ]);
  return {
    remark: [[remarkMath, { singleDollarTextMath: false }]],
    rehype: [[rehypeKatex, { strict: false, throwOnError: false }]],
  };
});

/** Colours in code whose language is named and known. */
export const codeExtension = lazyPart<MarkdownExtension>(async () => {
  const [{ default: rehypeHighlight }] = await Promise.all([import('rehype-highlight'), import('./highlight.css')]);
  // Made once: it compiles dozens of languages.
  const highlight = rehypeHighlight();
  return { remark: [], rehype: [() => highlight] };
});
