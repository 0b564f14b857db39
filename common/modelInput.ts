import { z } from 'zod';

const unlessBlank = (given: unknown) => (given === null || given === '' ? undefined : given);

/**
 * What a model fills in. Many models name every field, with null or an empty text for those that they mean to leave out:
 * where a field may be left out, that counts as such.
 */
export function modelInput<Shape extends Record<string, z.ZodType>>(shape: Shape): z.ZodObject<Shape> {
  const fields = Object.entries(shape).map(([name, field]) => [
    name,
    field.isOptional() ? z.preprocess(unlessBlank, field) : field,
  ]);
  return z.object(Object.fromEntries(fields) as Shape);
}
