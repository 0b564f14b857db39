import { useEffect, useState } from 'react';

interface EngineErrors {
  /** Null while there are none to show: not read yet, or not readable. */
  logs: string | null;
  loading: boolean;
  /** Reads the log again. Only the latest answer counts. */
  load: () => void;
}

export function useEngineErrors(requestId: string | undefined): EngineErrors {
  const [turn, setTurn] = useState(1);
  const [answer, setAnswer] = useState<{ turn: number; logs: string | null }>({ turn: 0, logs: null });
  useEffect(() => {
    let current = true;
    const show = (logs: string | null) => current && setAnswer({ turn, logs });
    window.qan.diagnostics.engineErrors(requestId).then(show, () => show(null));
    return () => {
      current = false;
    };
  }, [requestId, turn]);
  return { logs: answer.logs, loading: answer.turn !== turn, load: () => setTurn(turn + 1) };
}
