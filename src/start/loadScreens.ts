import { isRegistered } from './classes';

let loading: Promise<void> | undefined;

/**
 * Brings the packaged screens, unless they are there or a bundle has brought others. The sign-in page doesn't wait for
 * them, the start page does. After a failure the next call tries again.
 */
export function loadScreens(): Promise<void> {
  if (isRegistered('DMPatientListPage')) return Promise.resolve();
  loading ??= runScript('screens.js').finally(() => {
    loading = undefined;
  });
  return loading;
}

function runScript(src: string): Promise<void> {
  const script = document.createElement('script');
  script.src = src;
  script.setAttribute('removable-script', 'true');
  return new Promise((resolve, reject) => {
    script.onload = () => resolve();
    script.onerror = () => {
      script.remove();
      reject(new Error(`${src} can't be loaded`));
    };
    document.head.append(script);
  });
}
