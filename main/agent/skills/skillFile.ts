const BLOCK = /(?<![^])---[ \t]*\r?\n([^]*?)^---[^\n]*\n?/m;

/** The first value of a key. YAML it is not: one line each, quotes optional. */
const valueOf = (block: string, key: string): string | undefined =>
  new RegExp(`^[ \\t]*${key}:[ \\t]*(.*?)[ \\t\\r]*$`, 'm').exec(block)?.[1]?.replace(/^["']|["']$/g, '');

interface SkillFile {
  name?: string;
  description?: string;
  /** The instructions. */
  body: string;
}

export function parseFrontmatter(text: string): SkillFile {
  const found = BLOCK.exec(text);
  if (!found) return { body: text };
  return {
    name: valueOf(found[1]!, 'name') || undefined,
    description: valueOf(found[1]!, 'description')?.trim(),
    body: text.slice(found[0].length).trimStart(),
  };
}

/** A line break would begin another line of the front matter. */
export const oneLine = (text: string): string => text.replace(/\r\n|[\r\n\u2028\u2029]/g, ' ').trim();

export const skillFileText = (name: string, description: string, instructions: string): string =>
  `---\nname: ${name}\ndescription: ${description}\n---\n\n${instructions.trim()}\n`;
