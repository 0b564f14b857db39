// A view that asks the clock itself keeps the day on which it was drawn: it has to be told when midnight has come.
import { basename } from 'node:path';
import type { RuleContext } from './layers.ts';

const CLOCKS = ['today', 'currentMonth', 'currentMonthKey'];

interface ImportDeclaration {
  source: { value: unknown };
  specifiers: { imported?: { name?: string } }[];
}

export const liveDay = {
  create(context: RuleContext) {
    const file = basename(context.filename);
    const isView = file.endsWith('.tsx') || /^use[A-Z]/.test(file);
    if (!isView || file === 'useToday.ts') return {};
    return {
      ImportDeclaration({ source, specifiers }: ImportDeclaration) {
        if (source.value !== '#common/period.ts') return;
        for (const specifier of specifiers) {
          const name = specifier.imported?.name ?? '';
          if (!CLOCKS.includes(name)) continue;
          context.report({ node: specifier, message: `Take the day from useToday in place of ${name}()` });
        }
      },
    };
  },
};
