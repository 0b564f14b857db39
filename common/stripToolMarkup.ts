/** Removes every element of a name, from its opening tag to the next closing one, in one pass over the text. */
function removeElements(text: string, name: string): string {
  const opening = new RegExp(`<${name}\\b[^>]*>`, 'gi');
  const closing = new RegExp(`</${name}\\b[^>]*>`, 'gi');
  let result = '';
  let done = 0;
  for (let found = opening.exec(text); found; found = opening.exec(text)) {
    closing.lastIndex = opening.lastIndex;
    if (!closing.test(text)) break;
    result += text.slice(done, found.index);
    done = opening.lastIndex = closing.lastIndex;
  }
  return result + text.slice(done);
}

/** Removes the tool calls that a model wrote into its answer in place of making them. */
export function stripToolMarkup(text: string): string {
  if (!text.includes('<')) return text;
  return removeElements(removeElements(text, 'invoke'), 'parameter')
    .replace(/<\/?(?:function_calls|function_results|invoke|parameter)\b[^>]*>/gi, '')
    .replace(/<(?:invoke|parameter)\b[^>]*$/i, '')
    .replace(/(?:\r?\n){3,}/g, '\n\n')
    .trim();
}
