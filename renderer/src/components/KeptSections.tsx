import { Activity, type ReactNode, useState } from 'react';

interface KeptSectionsProps<Id extends string> {
  shown: Id;
  children: (id: Id) => ReactNode;
}

/** One of several sections. What was typed in one outlives a look at another. */
export function KeptSections<Id extends string>({ shown, children }: KeptSectionsProps<Id>) {
  const [opened, setOpened] = useState([shown]);
  if (!opened.includes(shown)) setOpened([...opened, shown]);
  return opened.map(id => (
    <Activity key={id} mode={id === shown ? 'visible' : 'hidden'}>
      {children(id)}
    </Activity>
  ));
}
