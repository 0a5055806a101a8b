// A visitor of the server for tests: keeps its cookies, as a browser does.
export interface Answer {
  status: number;
  text: string;
  /** The text that clients show: the page's title, or everything. */
  message: string;
  json<T = Record<string, unknown>>(): T;
}

export class Visitor {
  private cookies = new Map<string, string>();
  readonly headers: Record<string, string> = {};

  constructor(readonly url: string) {}

  async fetch(path: string, init: RequestInit = {}): Promise<Response> {
    const cookie = [...this.cookies].map((pair) => pair.join('=')).join('; ');
    const response = await fetch(this.url + path, { ...init, headers: { ...this.headers, ...init.headers, cookie }, redirect: 'manual' });
    for (const line of response.headers.getSetCookie()) {
      const [name, value] = line.split(';')[0].split('=');
      this.cookies.set(name, value);
    }
    return response;
  }

  private async answer(response: Promise<Response>): Promise<Answer> {
    const { status } = await response;
    const text = await (await response).text();
    const title = /.<title>([\s\S]+?)<\/title>/.exec(text)?.[1].replace(/&lt;/g, '<').replace(/&amp;/g, '&');
    return { status, text, message: title ?? text, json: () => JSON.parse(text) };
  }

  get(path: string): Promise<Answer> {
    return this.answer(this.fetch(path));
  }

  /** Sends a form; members that are no text go as JSON, absent ones as empty fields. */
  post(path: string, fields: Record<string, unknown> | FormData = {}): Promise<Answer> {
    const text = (value: unknown): string => (typeof value === 'string' ? value : value === undefined ? '' : JSON.stringify(value));
    const body =
      fields instanceof FormData ? fields : new URLSearchParams(Object.entries(fields).map(([name, value]) => [name, text(value)]));
    return this.answer(this.fetch(path, { method: 'POST', body }));
  }

  /** Stores a file that is to go along with a work item, and answers its name. */
  async attach(name: string, text = 'content'): Promise<string> {
    const form = new FormData();
    for (const [field, value] of Object.entries({ type: 'pvqFlow', limited: '100000' })) form.append(field, value);
    form.append('file', new File([text], name));
    return (await this.post('/handler/file_upload.ashx', form)).json<{ name: string }[]>()[0].name;
  }

  test(order: string, body: object = {}): Promise<Answer> {
    const headers = { 'content-type': 'application/json' };
    return this.answer(this.fetch(`/test/${order}`, { method: 'POST', body: JSON.stringify(body), headers }));
  }

  async logon(user: string, password = user, more: Record<string, unknown> = {}): Promise<Record<string, unknown>> {
    const data = { userID: user, password, database: 'DW_CRUD', solution: 'SOLUTION1', deviceID: null, test: 'abc', ...more };
    const answer = await this.post('/handler/PVQHandler.ashx', { data, mode: 'logon', locale: 'en', user, password, designer: '' });
    return answer.json();
  }

  /** Another browser, or one more tab with the same cookies. */
  copy(): Visitor {
    const visitor = new Visitor(this.url);
    visitor.cookies = new Map(this.cookies);
    return visitor;
  }
}
