import './config/theme.css';
import './config/i18n.ts';
import { createRoot } from 'react-dom/client';
import { App } from './app/App.tsx';
import { copySelection } from './components/copySelection.ts';
import { keepOwnGestures } from './app/ownGestures.ts';
import { report, reportPageErrors } from './app/pageErrors.ts';
import { returnFocus } from './app/returnFocus.ts';
import { bootstrapThemeFromStorage } from './config/theme.ts';

bootstrapThemeFromStorage();
reportPageErrors();
copySelection();
keepOwnGestures();
returnFocus();
const onCaughtError = (error: unknown) => {
  console.error(error);
  report('error', error);
};
createRoot(document.getElementById('root')!, { onCaughtError }).render(<App />);
