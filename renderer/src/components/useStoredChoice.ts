import { useState } from 'react';

/**
 * What is stored; where the user has put it, it stands only while that is being saved. `save` ends once `stored` tells how
 * that went, and never rejects.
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
