/*
 * Shows the loading, empty and failure displays, partly with constant props and partly driven by
 * real asynchronous work. Small helpers simulate a slow success, a slow failure and a crash during
 * rendering. One live sample runs a loader that can be switched to fail, which shows the change
 * between first load, refresh and error.
 */
import { useState } from 'react';
import { Boundary } from '../components/Boundary.tsx';
import { Button } from '../components/Button.tsx';
import { LoadingState, type LoadingVariant } from '../components/LoadingState.tsx';
import { QueryErrorState } from '../components/QueryErrorState.tsx';
import { RefreshStatus } from '../components/RefreshStatus.tsx';
import { type StateKind, StatePanel } from '../components/StatePanel.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { ENDLESS_WORD } from './sampleData.ts';
import { Specimen, Specimens } from './Specimen.tsx';

/**
 * The type checks that each entry is valid but not that the list is complete, so a new kind has to
 * be added here by hand. The same holds for the loading variants below.
 */
const kinds: StateKind[] = ['empty', 'error', 'crash', 'offline', 'forbidden', 'not-found'];
const loadings: LoadingVariant[] = ['section', 'table', 'inline', 'anomaly'];
const seconds = (count: number) => new Promise(resolve => setTimeout(resolve, count * 1000));
/**
 * Serves as a retry that never succeeds. The second before the rejection leaves time to see the
 * panel while a retry is under way.
 */
const failLater = async () => {
  await seconds(1);
  throw new Error('connect ECONNREFUSED 127.0.0.1:4310');
};

/**
 * Throws while rendering, which is what an error boundary catches; an error thrown in a click
 * handler would not reach it. The return type never tells the compiler that no element comes back.
 */
function Bomb(): never {
  throw new Error("Cannot read properties of undefined (reading 'payment')");
}

/**
 * The button toggles whether later loads fail, and does not start a load itself.
 */
function LiveData() {
  const [broken, setBroken] = useState(false);
  const load = async () => {
    await seconds(1);
    // The flag is the one from the render that created this function. Toggling during the
    // one-second wait therefore does not change the outcome of a load already running.
    if (broken) throw new Error('The engine is not running.');
    return new Date().toLocaleTimeString();
  };
  // oxlint-disable-next-line react/exhaustive-deps -- the same data, whether its engine runs or not
  const { data, loading, refreshing, error, refresh } = useAsyncData(load, []);
  // While data is null, either the loading display or the error panel shows. Once there is data it
  // stays visible, and RefreshStatus above it reports a running or failed refresh, so a failed
  // refresh need not hide what was loaded.
  return (
    <div className="w-full space-y-3">
      <div className="flex gap-2">
        <Button size="sm" variant="outline" onClick={() => void refresh()}>
          Refresh
        </Button>
        <Button size="sm" variant="outline" onClick={() => setBroken(!broken)}>
          {broken ? 'Start the engine' : 'Stop the engine'}
        </Button>
      </div>
      {loading && <LoadingState />}
      {data === null && !loading && <QueryErrorState error={error} onRetry={refresh} />}
      {data !== null && (
        <>
          <RefreshStatus refreshing={refreshing} error={error} onRetry={refresh} />
          <p>Loaded at {data}</p>
        </>
      )}
    </div>
  );
}

export function StatesSection() {
  // Spreading false adds no props, so the 'empty' panel gets no onRetry at all, and only 'error'
  // gets an error object. Its message has a second line made of one unbroken word, to show how the
  // panel wraps.
  return (
    <Specimens>
      {kinds.map(kind => (
        <Specimen key={kind} name={`StatePanel, ${kind}`}>
          <StatePanel
            kind={kind}
            {...(kind !== 'empty' && { onRetry: failLater })}
            {...(kind === 'error' && { error: new Error(`Request failed with status 500\n${ENDLESS_WORD}`) })}
          />
        </Specimen>
      ))}
      <Specimen name="StatePanel, empty, with the next step">
        <StatePanel
          title="No budgets yet"
          description="A budget tells you before an account or organisation spends more than planned."
          action={<Button size="sm">New budget</Button>}
        />
      </Specimen>
      <Specimen name="StatePanel, inline" className="grid">
        <StatePanel variant="inline" kind="error" error={new Error('Request timed out')} onRetry={failLater} />
        <StatePanel variant="inline" />
      </Specimen>
      <Specimen name="useAsyncData">
        <LiveData />
      </Specimen>
      <Specimen name="Boundary around a crash">
        <div className="w-full">
          <Boundary homeAction={<Button size="sm">Back to home</Button>}>
            <Bomb />
          </Boundary>
        </div>
      </Specimen>
      {loadings.map(variant => (
        <Specimen key={variant} name={`LoadingState, ${variant}`}>
          <LoadingState variant={variant} />
        </Specimen>
      ))}
    </Specimens>
  );
}
