export { openPage } from './openPage.tsx';
