// The pages, pictures and files that a browser fetches from the server itself.
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Request } from 'express';
import { themes } from '../../scripts/pages.mjs';
import { fillOrTell } from '../../scripts/tag.mjs';
import { captchaPicture, newCaptcha } from '../captcha.ts';
import { developerOf } from '../design/choices.ts';
import { markup } from '../documents/table.ts';
import { sendFile } from '../files.ts';
import { cookie, languageOf } from '../languages.ts';
import { tokens } from '../methods.ts';
import { publicKey } from '../passwords.ts';
import { Refusal, wrongRequest } from '../refusal.ts';
import type { Handler } from './call.ts';
import { developerLogon, logOff } from './shell.ts';
import { fileFor, openItems } from './workflow.ts';

/** How the app's own pages name the release that is there. */
function releaseIn(www = ''): string {
  const page = join(www, 'index.html');
  return (existsSync(page) && /\?v=\w+/.exec(readFileSync(page, 'utf8'))?.[0]) || '';
}

/** The colours that the user has chosen, as this cookie keeps them. */
export function themeOf(request: Request, name = 'mainTheme'): string {
  const chosen = cookie(request.headers.cookie, name) ?? '';
  return themes.includes(chosen) ? chosen : themes[0];
}

const DESKTOP_SHEET = /([ \t]*)<link [^>]*\bhref="([^"]*styles\/)desktop\.css[^>]*>/;

/**
 * Markup as it goes out: its one tag becomes the scripts that the page needs, of the release that is there, and the sheet of the theme
 * follows that of desktop pages.
 */
export const finished = (markup: string, www?: string, theme = themes[0]): string =>
  fillOrTell(markup)
    .replace(DESKTOP_SHEET, `$&\n$1<link id="theme" rel="stylesheet" href="$2themes/${theme}.css?v=0">`)
    .replaceAll('?v=0"', `${releaseIn(www)}"`);

/** Pages in formats of the server's own. */
export const deliveredPage =
  (www?: string, page?: string): Handler =>
  ({ request, response }) => {
    const file = join(import.meta.dirname, '../pages', page ?? request.path);
    if (!existsSync(file)) throw new Refusal(`This server has no ${request.path}.`, 404);
    return response.type('html').send(finished(readFileSync(file, 'utf8'), www, themeOf(request)));
  };

export const unknownAddress: Handler = ({ request }) => {
  throw new Refusal(`This server has no ${request.path}.`, 404);
};

/** Log-ons and log-offs of the pages for the office. */
export const officeLogon: Handler = (call) => {
  if (call.fields.get('mode') === 'logon') return developerLogon(call);
  call.fields.expect('logon', 'mode');
  if (call.fields.get('mode') !== 'logoff') throw wrongRequest('logon: "mode" is "logon" or "logoff".');
  const session = call.world.sessions.get(call.sessionId ?? '');
  if (session) logOff(call.world, session);
  return '';
};

/** "file?q=name&f=folder&n=download name&t=inline" and "Files/folder/name". */
export const storedFile: Handler = (call) => {
  const { request, response, query, files } = call;
  call.session();
  const direct = request.path.startsWith('/Files/');
  if (!direct) query.expect('file', 'q', 'n f t _');
  const name = direct ? decodeURIComponent(request.path.slice('/Files/'.length)) : query.get('q');
  // the preview of a page that runs: a stored file could not lead there
  if (/^(client|bootstrap|semantic)\/[^/]+\.html\?/.test(name) && query.get('n') === 'preview') {
    response.redirect(`/${name}`);
    return response;
  }
  const path = (developerOf(call) && files.kept(name)) ?? fileFor(call, name, direct ? '' : query.get('f'));
  if (!path) throw new Refusal(`There is no file "${name}".`, 404);
  sendFile(response, path, query.get('n'), direct || !query.has('n') || query.get('t') === 'inline');
  return response;
};

/** What an export of a phone page has made. */
export const exportedFile: Handler = (call) => {
  const { response, query } = call;
  call.session();
  query.expect('JqFileHandler', 'File');
  const path = fileFor(call, query.get('File'));
  if (!path) throw new Refusal(`There is no file "${query.get('File')}".`, 404);
  sendFile(response, path, '', false);
  return response;
};

const ended = {
  en: ['Time out', 'Your session has ended.', 'Log on again'],
  'zh-Hant': ['連線逾時', '您的登入已經逾時。', '重新登入'],
  'zh-Hans': ['连线超时', '您的登入已经超时。', '重新登入'],
};

/** Where pages made for phones go when their session has ended. */
export const mobileTimeout: Handler = ({ request, response }) => {
  const wanted = languageOf(request);
  const language = /^zh-(tw|hk|hant)/i.test(wanted) ? 'zh-Hant' : /^zh/i.test(wanted) ? 'zh-Hans' : 'en';
  const [title, text, again] = ended[language];
  return response.type('html').send(`<!DOCTYPE html><html lang="${language}"><head><meta charset="utf-8"><title>${title}</title>
    <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover"><link rel="stylesheet" href="/styles/start.css"></head>
    <body><main class="start-page"><section class="timeout-box">
    <svg class="timeout-icon" viewBox="0 0 64 64" aria-hidden="true"><circle cx="32" cy="32" r="25" /><path d="M32 17v15l10 7" /></svg>
    <h1 class="description">${text}</h1><a class="button button-main" style="text-decoration:none" href="/mobile/logon.html">${again}</a></section></main></body></html>`);
};

export const captcha: Handler = ({ request, response, world }) => {
  const code = newCaptcha();
  world.captchas.set(request.ip ?? '', code);
  return response.type('png').set('Cache-Control', 'no-store').send(captchaPicture(code));
};

/** Another web application of the firm, which takes the app's token for a log-on. */
export const help: Handler = ({ query, response }) => {
  const user = tokens.get(query.get('ParaToken'));
  if (!user) throw new Refusal('This page needs a token of the app.', 403);
  const text = markup(`You came here from the app as ${user}; no second log-on was needed.`);
  return response
    .type('html')
    .send(`<!DOCTYPE html><title>Help</title><body style="font:16px/1.5 system-ui;margin:2rem"><h1>Help</h1><p>${text}</p>`);
};

/** Stands in for the push service of phones: opened inside the main page, it lets a message about one of the user's open items arrive. */
export const pushService: Handler = ({ world, session, response }) => {
  const rows = openItems(world, session()).map((item) => {
    const message = `${item.FORM_PRESENT_CT} waits for you.`;
    const push = { message, title: item.FLOW_DESC, additionalData: { foreground: true }, listID: item.LISTID, flowpath: item.FLOWPATH };
    return `<li class="list-group-item" style="display:flex;align-items:center;gap:12px"><span style="flex:1">
      <b>${markup(String(item.FORM_PRESENT_CT))}</b><br><span class="text-muted">${markup(`${item.FLOW_DESC}, from ${item.USERNAME}`)}</span></span>
      <button type="button" class="btn btn-primary" data-push="${markup(JSON.stringify(push))}">Push</button></li>`;
  });
  return response.type('html').send(`<!DOCTYPE html><html lang="en"><head><meta charset="utf-8"><title>Push messages</title>
    <meta name="viewport" content="width=device-width, initial-scale=1"><link rel="stylesheet" href="/styles/app.css"></head>
    <body class="data-page"><div class="container-fluid" style="max-width:640px">
    <p>In a browser no push service reaches you. Here a message about an open item arrives at the press of a button.</p>
    <ul class="list-group">${rows.join('') || '<li class="list-group-item">No item waits for you.</li>'}</ul></div>
    <script>document.onclick = ({ target }) => {
      if (target.dataset.push) top.dispatchEvent(new CustomEvent('push', { detail: JSON.parse(target.dataset.push) }));
    }</script></body></html>`);
};

/** A page that others frame to try window messages: it tells what arrives, and says "hi" to the page around it. */
export const messagePage: Handler = ({ response }) =>
  response.type('html').send(`<!DOCTYPE html><html lang="en"><head><meta charset="utf-8"><title>Messages</title>
    <meta name="viewport" content="width=device-width, initial-scale=1"><link rel="stylesheet" href="/styles/app.css"></head>
    <body style="padding:20px;background:#fff"><p><button type="button" class="btn btn-default">Say "hi" to the page around</button></p>
    <p class="text-muted">Messages that arrive here:</p><ul></ul><script src="/captions.js"></script>
    <script>const say = () => parent.postMessage('hi', '*');
    document.querySelector('button').onclick = say;
    addEventListener('message', ({ source, data }) => {
      if (source !== parent) return;
      document.querySelector('ul').append(Object.assign(document.createElement('li'), { textContent: new Date().toLocaleTimeString() + ' ' + data }));
      say();
    });</script></body></html>`);

/** The log-on page of the web edition: the app's own one, with the server's key for the typed fields; opening it logs off. */
export const webLogon =
  (page: string): Handler =>
  ({ world, response }) => {
    const hidden = `<input type="hidden" id="_PUBLICKEY" name="_PUBLICKEY" value="${publicKey(world)}">`;
    const html = readFileSync(page, 'utf8').replace('</form>', `${hidden}</form><div id="qrcode"></div>`);
    return response.type('html').send(html.replace(/(<script src="scripts\/)logon(\.js[^>]*><\/script>)/, '$&$1weblogon$2'));
  };
