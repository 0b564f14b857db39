interface MailAddress {
  /** As a mail's head takes it, with its owner's name where there is one. */
  text: string;
  /** Empty where the text is no address. */
  address: string;
}

const ADDRESS = /^[^\s@<>",;:()\\]+@[^\s@<>",;:()\\]+$/;
/** One that others follow: without a comma, what comes next must not be its own "<address>". */
const FIRST = /^([^\s@<>",，、。]+@[^\s@<>",，、。]+)(?:\s*[,，、。]|\s+(?=[^\s<]))/;
const QUOTED = /^"(?:[^"\\]|\\.)*"$/;

/**
 * Reads addresses however a list of them was pasted: mail programs copy "Doe, Jane <jane@x.example>; mei@x.example", and a
 * field of one line makes blanks of lines. Nothing in them can begin another line of a mail's head.
 */
export function mailAddresses(pasted: string): MailAddress[] {
  const text = pasted
    .replace(/[\r\n\u2028\u2029]+/g, '\n')
    .replace(/[^\P{Cc}\n]/gu, ' ')
    // Chats and documents put invisible characters around an address. Some scripts need joiners in a name.
    .replace(/[^\P{Cf}\u200C\u200D]/gu, '')
    // Chinese input methods write these for "@" and the point, and no mail would arrive there.
    .replaceAll('＠', '@')
    .replace(/(?<=@[\w.。-]+)。(?=\w)/g, '.')
    // A sentence has ended there, and no server takes it for a part of the address.
    .replace(/(?<=@[\w.-]*\w)\.+(?![\w.-])/g, '');
  const parts = text.match(/(?:"(?:[^"\\\n]|\\.)*"|[^;；\n<])+(?:<[^<>;；\n]*>?)?|<[^<>;；\n]*>?/g) ?? [];
  return parts.flatMap(part => {
    const found: string[] = [];
    let rest = withoutCommas(part);
    for (let first = FIRST.exec(rest); first; first = FIRST.exec(rest)) {
      found.push(first[1]!);
      rest = withoutCommas(rest.slice(first[0].length));
    }
    return [...found, ...(rest ? [rest] : [])].map(read);
  });
}

const withoutCommas = (text: string) => text.replace(/^[\s,，、。]+|[\s,，、。]+$/g, '');

function read(text: string): MailAddress {
  const [, name = '', address = text] = /^([^]*?)\s*<([^<>]*)>$/.exec(text) ?? [];
  // Two addresses, of which the first is misspelt.
  const isList = !QUOTED.test(name) && /[,，]/.test(name) && name.includes('@');
  if (isList || !ADDRESS.test(address)) return { text, address: '' };
  // Without quotes a comma would end the address, and a colon begin a group of them.
  const needsQuotes = !QUOTED.test(name) && /[,:()[\]\\"<>]/.test(name);
  return { text: needsQuotes ? `"${name.replace(/["\\]/g, '\\$&')}" <${address}>` : text, address };
}
