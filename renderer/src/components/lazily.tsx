import { type ComponentType, lazy, useState } from 'react';

/**
 * As React's `lazy`, but what is loaded shows at once. React keeps a placeholder in sight for 0.3 s once it has shown one,
 * and the view behind it reads nothing until then.
 */
export function lazily(load: () => Promise<ComponentType>): {
  View: ComponentType;
  load: () => Promise<ComponentType>;
} {
  let loaded: ComponentType | undefined;
  const loadOnce = async () => (loaded ??= await load());
  const Waiting = lazy(async () => ({ default: await loadOnce() }));
  function View() {
    // For as long as it is mounted: another component in its place would begin anew.
    const [Shown] = useState<ComponentType>(() => loaded ?? Waiting);
    return <Shown />;
  }
  return { View, load: loadOnce };
}
