// The shapes that several families of calls take. The client leaves out, empties or nulls what it doesn't use.
import { z } from 'zod';
import { isMonth } from '../days.ts';

const optionalText = () =>
  z
    .string()
    .nullish()
    .transform(value => value ?? '');

export const text = optionalText();
export const flag = z.boolean().nullish().transform(Boolean);

export const filter = z.object({
  key: z.string(),
  values: z
    .array(z.string())
    .nullish()
    .transform(values => values ?? []),
});

export const includes = z
  .object({ dimensions: z.array(filter).nullish(), tag: filter.nullish() })
  .nullish()
  .transform(value => ({ dimensions: value?.dimensions ?? [], tag: value?.tag ?? undefined }));

export const granularity = z.enum(['monthly', 'daily']);
export const month = z.string().refine(isMonth, 'A month is missing');
export const timePeriod = z.object({ start: z.string(), end: z.string() });
/** Empty for the account's own. */
export const toCurrency = optionalText();
export const groupBy = z
  .string()
  .nullish()
  .transform(value => value || 'total');
export const metric = z.enum(['payment', 'invoice']);
/** Fits the column of cents. */
export const maxAmount = 20_000_000;

export const billQuery = z.object({
  granularity,
  groupBy,
  timePeriod,
  includes,
  toCurrency,
  skipRows: flag,
});

/** The page of a list that is sorted, searched and filtered here. */
export const scope = z
  .object({
    paginator: z
      .object({ page: z.number().int().min(1).default(1), pageSize: z.number().int().min(1).default(20) })
      .nullish(),
    sort: z.object({ column: z.string().default(''), desc: z.boolean().default(true) }).nullish(),
    globalFilter: z.object({ query: z.string().default('') }).nullish(),
    columnFilters: z.string().nullish(),
  })
  .nullish()
  .transform(value => ({
    page: value?.paginator?.page ?? 1,
    pageSize: value?.paginator?.pageSize ?? 20,
    sort: value?.sort?.column ? value.sort : undefined,
    search: value?.globalFilter?.query.trim().toLowerCase() ?? '',
    columnFilters: value?.columnFilters || '[]',
  }));

export type Scope = z.infer<typeof scope>;
