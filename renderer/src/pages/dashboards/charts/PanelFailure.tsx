import { QueryErrorState } from '#page/components/QueryErrorState.tsx';

interface PanelFailureProps {
  text: string;
  cause: unknown;
  onRetry: () => unknown;
}

/** Stands in the place of a panel's chart that can't be read; the other panels go on. */
export function PanelFailure({ text, cause, onRetry }: PanelFailureProps) {
  return (
    <div className="flex h-full flex-col overflow-y-auto px-2">
      <QueryErrorState
        variant="inline"
        title={text}
        description=""
        error={cause}
        onRetry={onRetry}
        className="m-auto flex-col flex-nowrap"
      />
    </div>
  );
}
