import { createRoot } from 'react-dom/client';
import '../page.css';
import { Toasts, Tooltips } from '../index.ts';
import { Gallery } from './Gallery.tsx';

const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <>
      <Gallery />
      <Toasts dismissLabel="Dismiss" />
      <Tooltips />
    </>,
  );
}
