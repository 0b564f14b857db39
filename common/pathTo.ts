/**
 * A path in which ids stand for themselves, whatever they hold: pathTo`/budgets/${budgetId}`.
 * What it begins with is a path already: pathTo`${budget}/rules/${ruleId}`.
 */
export const pathTo = (fixed: TemplateStringsArray, ...values: string[]): string =>
  String.raw(fixed, ...values.map((value, i) => (i === 0 && !fixed[0] ? value : encodeURIComponent(value))));
