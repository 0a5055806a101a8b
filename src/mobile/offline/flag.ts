// Whether these pages work without the server. Log-on, menu and reads store it.
import { local } from '../../platform/storage';

export const isOffline = (): boolean => local.get('onLineState') === 'false';
/** An answer of the server has said so. */
export const isOnline = (): boolean => local.get('onLineState') === 'true';
export const setOnline = (isOnline: boolean): void => local.set('onLineState', `${isOnline}`);
