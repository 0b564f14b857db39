/** Stands in the place of a panel's chart; `busy`: until that comes. */
export function Hint({ text, busy }: { text: string; busy?: boolean }) {
  return (
    <div
      aria-busy={busy}
      className="flex h-full items-center justify-center px-4 text-center text-caption text-muted-foreground"
    >
      {text}
    </div>
  );
}
