// The methods that pages can call on the server: of modules (`callMethod`), and of page endpoints (rule "remote").
import { randomBytes } from 'node:crypto';
import { today } from './clock.ts';
import { findCommand } from './data/commands.ts';
import { Refusal } from './refusal.ts';
import type { Session, World } from './world.ts';

type Parameters = Record<string, unknown>;
/**
 * The answer is text, so a method that returns an object has to serialise it itself, as echo does.
 */
type Method = (parameters: Parameters, world: World, session: Session) => string;

/**
 * Keys join module and method with a dot, the way callMethod looks them up: a new method needs
 * only an entry here.
 */
const methods: Record<string, Method> = {
  'sBasic.echo': (parameters) => JSON.stringify(parameters),
  'sOrders.confirmOrder': ({ ORDER_NO }, world, session) => {
    const orders = findCommand('sOrders', 'ORDERS');
    if (!orders) return '';
    // The number becomes part of the condition's text, so it has to pass through Number first.
    // Something like "abc" turns into 0, and if no order has that number the refusal below
    // follows.
    const [order] = world.dataset.read(orders, { where: world.dataset.condition(orders, `ORDER_NO = ${Number(ORDER_NO) || 0}`) }).rows;
    if (!order) throw new Refusal(`There is no order ${ORDER_NO}.`);
    // A second confirmation gets a sentence rather than an error, and the row isn't written again.
    if (order.STATUS !== 'new') return `Order ${ORDER_NO} is ${order.STATUS} already.`;
    // The row goes back whole, as just read, with only STATUS replaced.
    world.dataset.save('sOrders', [{ table: 'ORDERS', inserted: [], updated: [{ ...order, STATUS: 'confirmed' }], deleted: [] }], session);
    return `Order ${ORDER_NO} is confirmed.`;
  },
  'sOrders.stockOf': ({ PRODUCT_ID }, world) => {
    const [product] = world.data.all('SELECT UnitsInStock FROM Products WHERE ProductID = ?', [Number(PRODUCT_ID) || 0]);
    if (!product) throw new Refusal(`There is no product ${PRODUCT_ID}.`);
    return String(product.UnitsInStock);
  },
};

export function callMethod(module: string, method: string, parameters: Parameters, world: World, session: Session): string {
  const found = methods[`${module}.${method}`];
  if (!found) throw new Refusal(`There is no method "${method}" in ${module || 'a module without a name'}.`);
  return found(parameters, world, session);
}

/** Short-lived proofs that other web applications of the firm accept in place of a log-on. */
export const tokens = new Map<string, string>();
/**
 * Gives out 32 hexadecimal digits and remembers under them whose session asked.
 */
export function makeToken(session: Session): string {
  const token = randomBytes(16).toString('hex');
  tokens.set(token, session.user);
  // A token lapses after 300,000 ms, five minutes. Without unref a pending timer would keep the
  // process running that long.
  setTimeout(() => tokens.delete(token), 300_000).unref();
  return token;
}

export const clientInfo: Record<string, (session: Session) => string> = {
  _USERCODE: (session) => session.user,
  _USERNAME: (session) => session.name,
  _groupid: (session) => session.role,
  _database: (session) => session.database,
  _solution: (session) => session.solution,
};

/**
 * Functions, not values, so that each request gets the state of its own moment; those that need
 * neither world nor session ignore them.
 */
export const defaults: Record<string, (world: World, session: Session) => string> = {
  currentUser: (_world, session) => session.user,
  today,
  nextCustomerID: (world) => {
    // Counts the IDs that begin with NEW and adds one, with at least two digits: two such
    // customers give NEW03.
    const [{ N }] = world.data.all("SELECT COUNT(*) AS N FROM Customers WHERE CustomerID LIKE 'NEW%'");
    return `NEW${String(Number(N) + 1).padStart(2, '0')}`;
  },
};

/** "true", "false" for the rule's own message, or the message itself. */
export const checks: Record<string, (value: string, world: World) => string> = {
  // True means that no customer has the ID yet, so a known one such as ALDER fails.
  checkCustomerID: (value, world) => (world.data.all('SELECT 1 FROM Customers WHERE CustomerID = ?', [value]).length ? 'False' : 'True'),
  // After an optional plus it takes six or more digits, blanks, brackets or hyphens: "555-01"
  // passes, "55501" is too short.
  checkPhone: (value) => String(/^\+?[\d ()-]{6,}$/.test(value)),
  checkCity: (value) => (/\d/.test(value) ? `"${value}" is no city: a city has no digits.` : 'true'),
};
