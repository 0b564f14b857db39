/** Stands in the place of a chart that could not be loaded. */
export function ChartError({ message }: { message: string }) {
  return (
    <div
      role="alert"
      className="flex h-full items-center justify-center px-6 text-center wrap-anywhere text-destructive select-text"
    >
      {message}
    </div>
  );
}
