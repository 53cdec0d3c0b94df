import './loginGate.css';
import { delay } from 'es-toolkit';
import { messageOf } from '../../common/base/errors.ts';
import { REMOTE_ICON_PATH } from '../../common/remote/routes.ts';
import { box, button, element } from '../page/elements.ts';
import { watch } from '../page/state.ts';
import { restoreHeaderStatus } from '../page/status.ts';
import { authGate, getJson, hideAuthGate, postRemoteJson, showAuthGate } from './requests.ts';

/** Covers the page, open sheets included, until the password is given. `enter` goes on from there. */
export function createLoginGate(enter: () => Promise<void>): HTMLDialogElement {
  const password = element('input', {
    type: 'password',
    placeholder: 'Password',
    ariaLabel: 'Password',
    autocomplete: 'current-password',
  });
  const unlock = button({ type: 'submit', className: 'primary' }, 'Unlock');
  const errorLine = element('p', { className: 'login-error is-failure', role: 'alert' });
  const form = element(
    'form',
    {},
    box('login-brand', element('img', { src: REMOTE_ICON_PATH, alt: '' }), 'Kivoma Remote'),
    element('p', {}, 'Enter the Remote WebUI password.'),
    password,
    unlock,
    errorLine,
  );
  const gate = element('dialog', { className: 'login-gate', ariaLabel: 'Kivoma Remote' }, form);

  function draw(message: string | null): void {
    errorLine.textContent = message;
    if (message === null) {
      gate.close();
      password.value = '';
    } else {
      if (!gate.open) gate.showModal();
      password.focus();
    }
  }

  form.onsubmit = async (event) => {
    event.preventDefault();
    unlock.disabled = true;
    showAuthGate('');
    const answered = new AbortController();
    countWait(answered.signal).catch((error) => console.warn(error));
    try {
      await postRemoteJson('/api/auth/login', { password: password.value }, 'Invalid password').finally(() =>
        answered.abort(),
      );
      hideAuthGate();
      restoreHeaderStatus();
      await enter();
    } catch (error) {
      showAuthGate(messageOf(error) || 'Login failed');
    }
    unlock.disabled = false;
  };
  // Escape and the phone's back gesture close any dialog.
  gate.onclose = () => draw(authGate.message);
  watch(() => authGate.message, draw);
  return gate;
}

/** Counts the seconds down until the answer comes, if that takes long. */
async function countWait(hasEnded: AbortSignal): Promise<void> {
  await delay(1000);
  const { waitMs = 0 } = await getJson('/api/auth/status', { failure: 'Auth failed' });
  for (let seconds = Math.ceil(waitMs / 1000); seconds > 0 && !hasEnded.aborted; seconds--) {
    showAuthGate(`Too many wrong passwords. The answer comes in ${seconds} s.`);
    await delay(1000);
  }
}
