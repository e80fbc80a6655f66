import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import './styles/index.css';
import { App } from './App';
import { stayWhileWriting } from './components/shell/stayWhileWriting';
import { followKeyboards } from './store/session';
import { watchSession } from './store/user';

addEventListener('beforeunload', stayWhileWriting);
followKeyboards();
watchSession();

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <App />
  </StrictMode>,
);
