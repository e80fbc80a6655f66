import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import './styles/index.css';
import { App } from './App';
import { stayWhileWriting } from './components/shell/stayWhileWriting';
import { watchWindow } from './lib/windowInSight';
import { followKeyboards } from './store/session';
import { watchSession } from './store/user';

/** A window that the host lays over a game shows the game, and follows no keyboard. */
if (location.hash === '#/overlay') {
  document.documentElement.style.background = 'none';
  document.body.style.background = 'none';
} else {
  addEventListener('beforeunload', stayWhileWriting);
  watchWindow();
  followKeyboards();
  watchSession();

  createRoot(document.getElementById('root')!).render(
    <StrictMode>
      <App />
    </StrictMode>,
  );
}
