/** Stands in the place of a chart without data. */
export function ChartEmpty({ message }: { message: string }) {
  return (
    <div className="flex h-full min-h-24 items-center justify-center px-6 text-center text-body text-muted-foreground">
      {message}
    </div>
  );
}
