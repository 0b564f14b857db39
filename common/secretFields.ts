// Forms that hold stored secrets beside the fields which say whose they are.

export interface SecretFields<Form> {
  /** Kind, host, port or user: another value in any of them is somebody else. */
  owner: readonly (keyof Form)[];
  secrets: readonly (keyof Form)[];
}

const textOf = (value: unknown) => String(value).trim();

/** What an edit changes: stored secrets leave the form together with their owner, and come back with it. */
export function editWithSecrets<Form extends object>(
  stored: Form,
  form: Form,
  edit: Partial<Form>,
  groups: readonly SecretFields<Form>[],
): Partial<Form> {
  let part = edit;
  for (const { owner, secrets } of groups) {
    if (!owner.some(name => name in part)) continue;
    const next = { ...form, ...part };
    const isStoredOwner = owner.every(name => textOf(next[name]) === textOf(stored[name]));
    // What the user has typed stays.
    const moved = secrets.filter(
      name => !(name in part) && (isStoredOwner ? !form[name] : form[name] === stored[name]),
    );
    part = { ...part, ...Object.fromEntries(moved.map(name => [name, isStoredOwner ? stored[name] : ''])) };
  }
  return part;
}

/**
 * What to store of a form over what others may have changed meanwhile: a secret goes along with its owner, so that
 * neither gets together with somebody else's.
 */
export function withWholeOwners<Form extends object>(
  changes: Partial<Form>,
  form: Form,
  groups: readonly SecretFields<Form>[],
): Partial<Form> {
  const whole = groups
    .map(({ owner, secrets }) => [...owner, ...secrets])
    .filter(names => names.some(name => name in changes))
    .flat();
  return { ...changes, ...Object.fromEntries(whole.map(name => [name, form[name]])) };
}
