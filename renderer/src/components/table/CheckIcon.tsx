import { Check } from 'lucide-react';

/** The check mark inside the mark of a chosen option. */
export function CheckIcon() {
  return <Check aria-hidden className="size-3 stroke-3" />;
}
