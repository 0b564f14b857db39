/** The index behind the tag that a pattern has just found; -1 when it doesn't end. */
const endOfTag = (text: string, { lastIndex }: RegExp) => text.indexOf('>', lastIndex) + 1 || -1;

/** What stands in code is shown as it is: a block up to its end or that of the text, or a few words. */
const CODE = '^[ \\t>]*(`{3,}|~{3,})[^]*?(?:\\n[ \\t>]*\\1|(?![^]))|`[^`\\n]+`';

/** Finds the next match that doesn't stand in code. */
function next(pattern: RegExp, text: string): RegExpExecArray | null {
  let found = pattern.exec(text);
  while (found && !found[0].startsWith('<')) found = pattern.exec(text);
  return found;
}

/** Removes every element of a name, from its opening tag to the next closing one, in one pass over the text. */
function removeElements(text: string, name: string): string {
  const opening = new RegExp(`${CODE}|<${name}\\b`, 'gim');
  const closing = new RegExp(`</${name}\\b`, 'gi');
  let result = '';
  let done = 0;
  for (let found = next(opening, text); found; found = next(opening, text)) {
    const begin = endOfTag(text, opening);
    closing.lastIndex = begin;
    const end = begin > 0 && closing.test(text) ? endOfTag(text, closing) : -1;
    if (end < 0) break;
    result += text.slice(done, found.index);
    done = opening.lastIndex = end;
  }
  return result + text.slice(done);
}

/** Removes single tags that are left; one at the end may be half a tag. */
function removeTags(text: string): string {
  const tag = new RegExp(`${CODE}|</?(?:function_calls|function_results|invoke|parameter)\\b`, 'gim');
  let result = '';
  let done = 0;
  for (let found = next(tag, text); found; found = next(tag, text)) {
    const end = endOfTag(text, tag);
    if (end < 0) return result + text.slice(done).replace(/<(?:invoke|parameter)\b[^]*$/i, '');
    result += text.slice(done, found.index);
    done = tag.lastIndex = end;
  }
  return result + text.slice(done);
}

/** Removes the tool calls that a model wrote into its answer in place of making them. */
export function stripToolMarkup(text: string): string {
  if (!text.includes('<')) return text;
  return removeTags(removeElements(removeElements(text, 'invoke'), 'parameter'))
    .replace(new RegExp(`${CODE}|(?:\\r?\\n){3,}`, 'gm'), found => (found.trim() ? found : '\n\n'))
    .trim();
}
