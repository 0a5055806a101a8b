// Whether these pages work without the server. Log-on, menu and reads store it.
import { local } from '../../platform/storage';

export const isOffline = (): boolean => local.get('onLineState') === 'false';
export const setOnline = (isOnline: boolean): void => local.set('onLineState', `${isOnline}`);
