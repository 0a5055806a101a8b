// A server that cannot be reached: try again, or leave the app.
import { phone } from '../../platform/phone';

const LABELS = ['重試', '關閉 APP'] as const;
const CLOSE = 2;

const ajaxErrorOnConfirm = (buttonIndex: number): void => {
  if (buttonIndex === 1) window.location.reload();
  else phone().lifecycle.exit();
};

const report = (message: string): void => void phone().dialogs.confirm(message, LABELS, CLOSE).then(ajaxErrorOnConfirm);

export const reportWebServer = (): void => report('無法連接至 IIS 伺服器，請冾詢系統管理員。');

/** The application server answers, but the server behind it does not. */
export const reportRemoteServer = (): void => report('無法連接至 Orvo 伺服器，請冾詢系統管理員。');
