import { useState } from 'react';

/**
 * A choice that is saved as soon as it is made. It shows what the user has chosen while that is being saved, and
 * otherwise what is stored. `save` must end only when `stored` is up to date again, and never reject.
 */
export function useStoredChoice<Value>(stored: Value, save: (value: Value) => Promise<unknown>) {
  const [asked, setAsked] = useState<{ value: Value } | null>(null);
  const choose = async (value: Value) => {
    setAsked({ value });
    await save(value);
    setAsked(null);
  };
  return { shown: asked ? asked.value : stored, saving: asked !== null, choose };
}
