import './config/theme.css';
import './config/i18n.ts';
import { createRoot } from 'react-dom/client';
import { App } from './app/App.tsx';
import { storedPath } from './app/context/panesStorage.ts';
import { loadAhead } from './app/routes.tsx';
import { copySelection } from './components/copySelection.ts';
import { returnFocus } from './components/returnFocus.ts';
import { keepOwnGestures } from './app/ownGestures.ts';
import { report, reportPageErrors } from './app/pageErrors.ts';
import { dropStraySecondPresses } from './app/secondPresses.ts';
import { bootstrapThemeFromStorage } from './config/theme.ts';

bootstrapThemeFromStorage();
reportPageErrors();
copySelection();
keepOwnGestures();
dropStraySecondPresses();
returnFocus();
const onCaughtError = (error: unknown) => {
  console.error(error);
  report('error', error);
};
// Entering a workspace is a reload: the code of its first page can come while the host and the engine are asked.
const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
if (navigation?.type === 'reload') loadAhead(storedPath());
createRoot(document.getElementById('root')!, { onCaughtError }).render(<App />);
