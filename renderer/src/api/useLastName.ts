import { useState } from 'react';

/** What something is called, also after it was deleted or is no longer shared: its open view keeps the last name. */
export function useLastName(id: string, name: string | undefined): string | undefined {
  const [last, setLast] = useState({ id, name });
  if (name && (last.id !== id || last.name !== name)) setLast({ id, name });
  return name || (last.id === id ? last.name : undefined);
}
