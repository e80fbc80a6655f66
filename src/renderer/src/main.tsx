import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import './styles/index.css';
import { App } from './App';
import { stayWhileWriting } from './components/shell/stayWhileWriting';

addEventListener('beforeunload', stayWhileWriting);

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <App />
  </StrictMode>,
);
