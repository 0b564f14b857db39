// SQL whose values can't be forgotten: whatever stands in `${}` of an sql`…` template is bound, unless it is a piece of
// SQL itself. Names that come from outside never enter the text; they pick a ready piece from a table of columns.

export type Sql = { readonly texts: readonly string[]; readonly values: readonly unknown[] };

export function sql(strings: TemplateStringsArray, ...parts: unknown[]): Sql {
  const texts: string[] = [strings[0]!];
  const values: unknown[] = [];
  parts.forEach((part, index) => {
    if (isSql(part)) {
      texts[texts.length - 1] += part.texts[0]!;
      texts.push(...part.texts.slice(1));
      values.push(...part.values);
      texts[texts.length - 1] += strings[index + 1]!;
    } else {
      values.push(part);
      texts.push(strings[index + 1]!);
    }
  });
  return { texts, values };
}

/** Text of this program, never of a request. */
export function verbatim(text: string): Sql {
  return { texts: [text], values: [] };
}

export function joinSql(pieces: readonly Sql[], separator: string): Sql {
  const [first, ...rest] = pieces;
  if (!first) return verbatim('');
  return rest.reduce((all, piece) => sql`${all}${verbatim(separator)}${piece}`, first);
}

/** All of the conditions; none at all is true. */
export function every(conditions: readonly Sql[]): Sql {
  return conditions.length === 0 ? sql`true` : joinSql(conditions, ' and ');
}

export function statement({ texts, values }: Sql): { text: string; values: unknown[] } {
  return {
    text: texts.reduce((text, next, index) => `${text}$${index}${next}`),
    values: [...values],
  };
}

function isSql(part: unknown): part is Sql {
  return typeof part === 'object' && part !== null && 'texts' in part && 'values' in part;
}
