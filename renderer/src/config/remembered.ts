// What the page remembers beyond its life, for this computer. A refused or full storage costs the memory of it, nothing
// else: the choice then holds for as long as the page lives.

export function recall(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Undefined where nothing readable is stored. */
export function recallJson(key: string): unknown {
  try {
    return JSON.parse(recall(key) ?? '') as unknown;
  } catch {
    return undefined;
  }
}

export function remember(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch (error) {
    console.warn(`[storage] "${key}" could not be saved`, error);
  }
}
