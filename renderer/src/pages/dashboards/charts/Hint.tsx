/** Stands in the place of a panel's chart. */
export function Hint({ text }: { text: string }) {
  return (
    <div className="flex h-full items-center justify-center px-4 text-center text-caption text-muted-foreground">
      {text}
    </div>
  );
}
