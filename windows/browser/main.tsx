import { openPage } from '../page/index.ts';
import { App } from './App.tsx';

openPage(<App />);
