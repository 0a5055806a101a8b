// The sample data of the development server: a small wholesaler of workshop and office goods.
// Each table names its columns with their types, then its rows in the same order; a shorter row leaves the rest empty.
// Types: text, integer, number, datetime (stored as 2026-03-04T00:00:00). Change rows here, then run `npm run reset`.

import { chance } from '../chance.ts';
import { flowTables } from './flows.ts';
import { peopleTables } from './people.ts';
import type { Table, Value } from './table.ts';

const pad = (value: number): string => String(value).padStart(2, '0');
/**
 * Built from the local parts, with 1 added because `Date` counts months from 0. `toISOString`
 * would convert to UTC and turn local midnight into the day before wherever the clock is ahead of
 * UTC.
 */
const iso = (date: Date): string => `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;
/** A day counted from a fixed one, or from today: calendars should never open on an empty month. */
const dayFrom = (start: string, days: number): string => {
  // The time part makes a fixed day parse as local midnight; a bare date would be read as UTC and
  // could come out a day early through the local getters in `iso`.
  const date = start === 'today' ? new Date() : new Date(`${start}T00:00:00`);
  // `setDate` carries over month ends and takes negative counts: 2026-01-05 plus 174 days gives
  // 2026-06-28. Counting calendar days, not milliseconds, keeps clock changes from shifting the
  // date.
  date.setDate(date.getDate() + days);
  return iso(date);
};
/**
 * Turns 2026-01-15 into 20260115, the form of the text date columns such as REQUIRED_DATE,
 * MEET_DATE and NEXT_CHECK; datetime columns keep the dashes.
 */
const digits = (text: string): string => text.replace(/\D/g, '');
/**
 * Rounds to two decimals: 70.5375 becomes 70.54. Adding rounded values can bring binary fractions
 * back, so a total is rounded once more.
 */
const cents = (value: number): number => Math.round(value * 100) / 100;

/**
 * Customers and employees refer to these numbers in their region column, so a number that changes
 * here has to change there too.
 */
const regions: Value[][] = [
  [1, 'Northern Europe'],
  [2, 'Western Europe'],
  [3, 'Southern Europe'],
  [4, 'East Asia 東亞'],
  [5, 'Americas'],
];

// biome-ignore format: a row a line
const customers: Value[][] = [
  // ID, company, contact, title, address, city, region, postal code, country, phone, e-mail, credit, birth date, active, position, remark
  ['ALDER', 'Alder & Sons Joinery', 'Ruth Alder', 'Owner', '12 Quayside', 'Bristol', 2, 'BS1 6XL', 'United Kingdom', '+44 117 496 0012', 'ruth@alder-joinery.example', 4200, '1971-04-18', 'Y', '51.4491,-2.5959', 'Pays on the first of the month'],
  ['ANKER', 'Anker Skibsudstyr A/S', 'Mads Holm', 'Purchasing', 'Havnegade 41', 'Aarhus', 1, '8000', 'Denmark', '+45 86 55 01 44', 'mads@anker.example', 12500, '1980-11-02', 'Y', '56.1572,10.2107', null],
  ['BAUER', 'Bauer Werkzeuge GmbH', 'Katrin Bauer', 'Owner', 'Lindenallee 7', 'Ulm', 2, '89073', 'Germany', '+49 731 5550 117', 'k.bauer@bauer-werkzeuge.example', 8800, '1968-01-30', 'Y', '48.3984,9.9916', 'Wants delivery notes in German'],
  ['BIANC', 'Bianchi Arredi S.r.l.', 'Paolo Bianchi', 'Sales', 'Via Roma 118', 'Torino', 3, '10123', 'Italy', '+39 011 555 0182', 'paolo@bianchi-arredi.example', 95.5, '1975-09-12', 'Y', '45.0703,7.6869', null],
  ['BLUEH', 'Blue Heron "Paper & Print"', 'Ellen Marsh', 'Purchasing', '88 Harbour Street', 'Portland', 5, '04101', 'United States', '+1 207 555 0148', 'ellen@blueheron.example', 3100, '1983-06-25', 'Y', '43.6591,-70.2568', 'The quotes are part of the name'],
  ['BRAND', 'Brandt Verpackung KG', 'Jonas Brandt', 'Owner', 'Hafenstraße 3', 'Kiel', 1, '24103', 'Germany', '+49 431 5550 220', 'jonas@brandt-kg.example', 0, '1990-03-08', 'Y', '54.3233,10.1228', 'Prepays'],
  ['CASAL', 'Casal Oficina Lda', 'Inês Casal', 'Office', 'Rua das Flores 21', 'Porto', 3, '4050-262', 'Portugal', '+351 22 555 0133', 'ines@casal.example', 1450, '1987-12-19', 'Y', '41.1456,-8.6110', null],
  ['CHENG', '誠泰辦公家具股份有限公司', '陳怡君', 'Purchasing', '忠孝東路四段 169 號', '台北市', 4, '106', 'Taiwan', '+886 2 5550 1188', 'yichun@chengtai.example', 26000, '1979-05-06', 'Y', '25.0418,121.5493', '請於週三前出貨'],
  ['COTTO', '100% Cotton Workwear', 'Hugh Barlow', 'Sales', '5 Mill Lane', 'Leeds', 2, 'LS2 7EW', 'United Kingdom', '+44 113 496 0077', 'hugh@100cotton.example', 640, '1966-08-14', 'Y', '53.8008,-1.5491', 'Orders 50% in spring'],
  ['DAHLB', 'Dahlberg Bygg AB', 'Sofia Dahlberg', 'Owner', 'Storgatan 9', 'Uppsala', 1, '753 31', 'Sweden', '+46 18 555 01 10', 'sofia@dahlberg.example', 15800, '1974-02-27', 'Y', '59.8586,17.6389', null],
  ['DELMA', 'Del Mar Muebles', 'Lucía Ortega', 'Office', 'Calle Mayor 54', 'Valencia', 3, '46001', 'Spain', '+34 96 555 01 28', 'lucia@delmar.example', 75, '1992-10-03', 'Y', '39.4699,-0.3763', null],
  ['DRAGO', '東方龍貿易有限公司', '李國強', 'Owner', '彌敦道 601 號', '香港', 4, null, 'Hong Kong', '+852 5550 2233', 'kklee@dragontrade.example', 48000, '1962-07-21', 'Y', '22.3193,114.1694', null],
  ['DUBOI', "Atelier d'Aujourd'hui", 'Claire Dubois', 'Owner', "14 rue de l'Église", 'Lyon', 2, '69005', 'France', '+33 4 55 55 01 62', 'claire@atelier-dj.example', 2300, '1985-04-11', 'Y', '45.7640,4.8357', null],
  ['EASTW', 'Eastwood Schools Trust', 'Grace Okafor', 'Purchasing', '1 College Road', 'Norwich', 2, 'NR1 3JU', 'United Kingdom', '+44 1603 496 010', 'g.okafor@eastwood.example', 9700, '1978-12-01', 'Y', '52.6309,1.2974', 'No deliveries in August'],
  ['ELLIO', 'Elliott Hardware', 'Sam Elliott', 'Owner', '340 Main Street', 'Burlington', 5, '05401', 'United States', '+1 802 555 0119', 'sam@elliott.example', null, '1959-11-11', 'N', '44.4759,-73.2121', 'Closed the shop'],
  ['FJORD', 'Fjordhagen Skole', 'Ingrid Berg', 'Office', 'Skoleveien 2', 'Bergen', 1, '5003', 'Norway', '+47 55 55 01 90', 'ingrid@fjordhagen.example', 1800, '1989-09-09', 'Y', '60.3913,5.3221', null],
  ['FUJIM', '藤本事務機株式会社', '藤本 明', 'Purchasing', '本町 3-4-1', '大阪市', 4, '541-0053', 'Japan', '+81 6 5550 0141', 'fujimoto@fujimoto.example', 31000, '1970-03-15', 'Y', '34.6937,135.5023', null],
  ['GREEN', 'Greenfield <Garden & Yard>', 'Tom Reyes', 'Sales', '77 Prairie Avenue', 'Madison', 5, '53703', 'United States', '+1 608 555 0165', 'tom@greenfield.example', 410, '1984-01-20', 'Y', '43.0731,-89.4012', null],
  ['HANSE', 'Hansen & Vik Arkitekter', 'Nora Vik', 'Office', 'Bryggegata 6', 'Oslo', 1, '0250', 'Norway', '+47 22 55 01 35', 'nora@hansenvik.example', 5200, '1991-05-30', 'Y', '59.9139,10.7522', null],
  ['HOFFM', 'Hoffmann Bürobedarf', 'Petra Hoffmann', 'Owner', 'Marktplatz 18', 'Erfurt', 2, '99084', 'Germany', '+49 361 5550 140', 'petra@hoffmann-buero.example', 7400, '1973-08-08', 'Y', '50.9848,11.0299', null],
  ['IVORY', 'Ivory Coast Traders', 'Amara Diallo', 'Purchasing', '9 Dock Road', 'Liverpool', 2, 'L3 4AF', 'United Kingdom', '+44 151 496 0054', 'amara@ivorytraders.example', 18900, '1981-02-14', 'Y', '53.4084,-2.9916', null],
  ['JANSE', 'Jansen Timmerwerken', 'Piet Jansen', 'Owner', 'Kerkstraat 30', 'Utrecht', 2, '3581 RE', 'Netherlands', '+31 30 555 0176', 'piet@jansen.example', 3600, '1964-06-17', 'Y', '52.0907,5.1214', null],
  ['KALLI', 'Kallio Design Oy', 'Aino Kallio', 'Owner', 'Fleminginkatu 11', 'Helsinki', 1, '00530', 'Finland', '+358 9 5550 126', 'aino@kallio.example', 2750, '1988-10-29', 'Y', '60.1841,24.9526', null],
  ['KOWAL', 'Kowalski Meble Sp. z o.o.', 'Marek Kowalski', 'Sales', 'ul. Długa 8', 'Gdańsk', 1, '80-831', 'Poland', '+48 58 555 01 43', 'marek@kowalski.example', 6100, '1977-07-07', 'Y', '54.3520,18.6466', null],
  ['LAKES', 'Lakeside Library', 'Joan Whitlock', 'Office', '200 Lake Shore Drive', 'Duluth', 5, '55802', 'United States', '+1 218 555 0107', 'joan@lakeside.example', 880, '1969-03-03', 'Y', '46.7867,-92.1005', null],
  ['LINHU', '林厚文具行', '林淑芬', 'Owner', '中山路 88 號', '台南市', 4, '700', 'Taiwan', '+886 6 5550 177', 'shufen@linhou.example', 60, '1976-11-23', 'Y', '22.9908,120.2133', null],
  ['MAPLE', 'Maple Row Montessori', 'Denise Roy', 'Office', '45 Rue des Érables', 'Québec', 5, 'G1R 2S5', 'Canada', '+1 418 555 0170', 'denise@maplerow.example', 1320, '1986-04-04', 'Y', '46.8139,-71.2080', null],
  ['MENDE', 'Mendes & Filhos', 'Rui Mendes', 'Sales', 'Av. da Liberdade 190', 'Lisboa', 3, '1250-147', 'Portugal', '+351 21 555 0155', 'rui@mendes.example', 4900, '1972-12-12', 'Y', '38.7223,-9.1393', null],
  ['MORIT', '森田工業株式会社', '森田 恵子', 'Purchasing', '港南 2-16-4', '東京都', 4, '108-0075', 'Japan', '+81 3 5550 0199', 'morita@morita.example', 54000, '1965-09-19', 'Y', '35.6282,139.7400', null],
  ['NORDL', 'Nordlys Kontor ApS', 'Freja Lund', 'Office', 'Vestergade 17', 'Odense', 1, '5000', 'Denmark', '+45 66 55 01 21', 'freja@nordlys.example', 2150, '1993-01-16', 'Y', '55.4038,10.4024', null],
  ['OAKHI', 'Oak Hill Furniture Co.', 'Walter Price', 'Owner', '610 Oak Hill Road', 'Asheville', 5, '28801', 'United States', '+1 828 555 0188', 'walter@oakhill.example', 11200, '1958-05-05', 'Y', '35.5951,-82.5515', null],
  ['OHARA', "O'Hara Boatyard", "Siobhán O'Hara", 'Owner', 'The Pier', 'Galway', 2, 'H91 AC6K', 'Ireland', '+353 91 555 014', 'siobhan@ohara.example', 3900, '1982-08-31', 'Y', '53.2707,-9.0568', 'Ring before delivery; the gate is locked'],
  ['PAPAD', 'Papadakis Xylourgiki', 'Eleni Papadakis', 'Owner', 'Odos Ermou 25', 'Heraklion', 3, '712 02', 'Greece', '+30 281 555 0116', 'eleni@papadakis.example', 540, '1979-06-06', 'Y', '35.3387,25.1442', null],
  ['PERRI', 'Perrin Frères', 'Luc Perrin', 'Purchasing', '3 quai du Port', 'Marseille', 3, '13002', 'France', '+33 4 55 55 01 88', 'luc@perrin.example', 7700, '1967-10-10', 'Y', '43.2965,5.3698', null],
  ['QUINN', 'Quinn Office Supply', 'Dara Quinn', 'Sales', '19 Elm Court', 'Dublin', 2, 'D02 X285', 'Ireland', '+353 1 555 0149', 'dara@quinn.example', 99, '1994-02-02', 'Y', '53.3498,-6.2603', null],
  ['RIVER', 'Riverbend Repair', 'Carla Mays', 'Owner', '8 Ferry Street', 'Baton Rouge', 5, '70802', 'United States', '+1 225 555 0122', null, 100, '1980-07-15', 'Y', '30.4515,-91.1871', null],
  ['ROSSI', 'Rossi Ferramenta', 'Giulia Rossi', 'Owner', 'Corso Italia 72', 'Genova', 3, '16122', 'Italy', '+39 010 555 0171', 'giulia@rossi.example', 2650, '1990-09-27', 'Y', '44.4056,8.9463', null],
  ['SANTO', 'Santos Papelaria', 'Beatriz Santos', 'Office', 'Rua Augusta 1500', 'São Paulo', 5, '01304-001', 'Brazil', '+55 11 5555 0138', 'beatriz@santos.example', 3300, '1985-05-25', 'Y', '-23.5505,-46.6333', null],
  ['SEASI', 'Seaside Rentals', null, null, null, 'Brighton', 2, null, 'United Kingdom', null, null, null, null, 'N', null, null],
  ['SHANG', '上海明达工具有限公司', '王明达', 'Owner', '南京西路 1266 号', '上海市', 4, '200040', 'China', '+86 21 5550 1366', 'wang@mingda.example', 39500, '1974-04-24', 'Y', '31.2304,121.4737', '发票抬头请写全称'],
  ['SILVA', 'Silva Decor', 'Tiago Silva', 'Sales', 'Rua do Sol 4', 'Faro', 3, '8000-151', 'Portugal', '+351 289 555 012', 'tiago@silva.example', 20, '1996-03-21', 'Y', '37.0194,-7.9304', null],
  ['STONE', 'Stonebridge Hotel', 'Martha Lyle', 'Purchasing', 'High Street', 'Inverness', 1, 'IV1 1HY', 'United Kingdom', '+44 1463 496 033', 'martha@stonebridge.example', 6600, '1970-12-24', 'Y', '57.4778,-4.2247', null],
  ['TANAK', '田中木工所', '田中 修', 'Owner', '河原町 12', '京都市', 4, '604-8005', 'Japan', '+81 75 555 0163', 'tanaka@tanaka.example', 1250, '1961-01-09', 'Y', '35.0116,135.7681', null],
  ['TREND', 'Trend_Line Interiors', 'Kim Soo-jin', 'Sales', 'Teheran-ro 152', 'Seoul', 4, '06236', 'South Korea', '+82 2 5550 0184', 'soojin@trendline.example', 14700, '1988-08-18', 'Y', '37.5000,127.0364', null],
  ['VANDE', 'Van der Meer Tuinen', 'Anouk van der Meer', 'Owner', 'Singel 200', 'Leiden', 2, '2312', 'Netherlands', '+31 71 555 0108', 'anouk@vdmeer.example', 1900, '1983-11-05', 'Y', '52.1601,4.4970', null],
  ['WEBER', 'Weber + Söhne Metallbau', 'Florian Weber', 'Purchasing', 'Industriestraße 55', 'Graz', 2, '8020', 'Austria', '+43 316 5550 19', 'f.weber@weber-soehne.example', 9100, '1976-06-13', 'Y', '47.0707,15.4395', null],
  ['YILMA', 'Yılmaz Ofis', 'Elif Yılmaz', 'Owner', 'Bağdat Caddesi 31', 'İzmir', 3, '35210', 'Türkiye', '+90 232 555 0147', 'elif@yilmaz.example', 830, '1987-07-27', 'Y', '38.4237,27.1428', null],
  ['ZIMME', 'Zimmermann Schulmöbel', 'Ute Zimmermann', 'Owner', 'Am Anger 2', 'Jena', 2, '07743', 'Germany', '+49 3641 5550 8', 'ute@zimmermann.example', 5050, '1963-02-20', 'Y', '50.9271,11.5892', null],
];

// biome-ignore format: a row a line
const employees: Value[][] = [
  // first name, last name, title, reports to, birth date, hired, region, city, phone, extension, e-mail, photo, notes
  ['Helena', 'Strand', 'Managing Director', null, '1969-03-11', '2004-01-05', 1, 'Copenhagen', '+45 33 55 01 00', '100', 'helena@harbourpine.example', null, 'Founded the firm'],
  ['Daniel', 'Mok', 'Head of Sales', 1, '1978-08-23', '2008-04-01', 4, 'Hong Kong', '+852 5550 0101', '110', 'daniel@harbourpine.example', null, 'Speaks Cantonese, Mandarin and English'],
  ['Anna', 'Lindqvist', 'Head of Warehouse', 1, '1981-12-02', '2010-09-01', 1, 'Malmö', '+46 40 555 01 02', '120', 'anna@harbourpine.example', null, null],
  ['Tomasz', 'Zielinski', 'Controller', 1, '1975-05-19', '2012-02-15', 1, 'Gdańsk', '+48 58 555 01 03', '130', 'tomasz@harbourpine.example', null, 'Month end: not before 18:00'],
  ['Marie', 'Laurent', 'Account Manager', 2, '1990-07-14', '2016-06-01', 2, 'Lyon', '+33 4 55 55 01 04', '111', 'marie@harbourpine.example', null, null],
  ['佳慧', '黃', 'Account Manager', 2, '1988-10-10', '2015-03-16', 4, '台北市', '+886 2 5550 0105', '112', 'jiahui@harbourpine.example', null, '負責台灣與日本客戶'],
  ['Owen', "O'Neill", 'Account Manager', 2, '1985-01-27', '2018-11-05', 5, 'Boston', '+1 617 555 0106', '113', 'owen@harbourpine.example', null, null],
  ['Sara', 'Costa', 'Purchasing', 3, '1992-04-05', '2019-08-19', 3, 'Porto', '+351 22 555 0107', '121', 'sara@harbourpine.example', null, null],
  ['Jens', 'Kristensen', 'Warehouse Lead', 3, '1971-09-30', '2006-05-08', 1, 'Malmö', '+46 40 555 01 08', '122', 'jens@harbourpine.example', null, 'First-aider'],
  ['Priya', 'Nair', 'Support', 2, '1996-02-18', '2021-01-11', 2, 'Bristol', '+44 117 496 0109', '114', 'priya@harbourpine.example', null, null],
  ['Lukas', 'Vogel', 'Driver', 9, '1983-06-22', '2014-10-01', 1, 'Kiel', '+49 431 5550 110', '123', 'lukas@harbourpine.example', null, null],
  ['Emi', 'Sato', 'Bookkeeping', 4, '1994-11-13', '2022-04-04', 4, '大阪市', '+81 6 5550 0111', '131', 'emi@harbourpine.example', null, null],
];

/**
 * ID, parent and name; a null parent marks a top category. The tree goes three levels deep, as in
 * TOOLS, HAND, MEASURE, and products refer to the IDs.
 */
const categories: Value[][] = [
  ['TOOLS', null, 'Tools'],
  ['HAND', 'TOOLS', 'Hand tools'],
  ['POWER', 'TOOLS', 'Power tools'],
  ['MEASURE', 'HAND', 'Measuring'],
  ['OFFICE', null, 'Office'],
  ['FURNITURE', 'OFFICE', 'Furniture'],
  ['PAPER', 'OFFICE', 'Paper & writing'],
  ['PACKING', null, 'Packing'],
  ['BOXES', 'PACKING', 'Boxes'],
  ['TAPE', 'PACKING', 'Tape & labels'],
];

/**
 * The rows hold no ID: ProductID is the position plus 1, and order lines, movements and `photos`
 * count the same way. A row put in the middle renumbers those after it and can move pictures to
 * other products; a changed number of rows also alters what the generated tables draw. The price
 * must stay at index 3, where `orders` and `movements` read it.
 */
const products: Value[][] = [
  // name, category, unit, price, stock, discontinued, barcode
  ['Claw hammer 16 oz', 'HAND', 'each', 18.5, 140, 'N', '4006381333931'],
  ['Block plane No. 9', 'HAND', 'each', 64, 22, 'N', '4006381333948'],
  ['Chisel set, 6 pieces', 'HAND', 'set', 52.9, 48, 'N', '4006381333955'],
  ['Ratchet screwdriver', 'HAND', 'each', 24.75, 0, 'N', '4006381333962'],
  ['Folding rule 2 m', 'MEASURE', 'each', 9.2, 310, 'N', '4006381333979'],
  ['Steel square 12"', 'MEASURE', 'each', 15.4, 85, 'N', '4006381333986'],
  ['Laser measure 40 m', 'MEASURE', 'each', 79, 31, 'N', '4006381333993'],
  ['Cordless drill 18 V', 'POWER', 'each', 149, 27, 'N', '4006381334006'],
  ['Orbital sander', 'POWER', 'each', 88.5, 19, 'N', '4006381334013'],
  ['Jigsaw 650 W', 'POWER', 'each', 112, 11, 'N', '4006381334020'],
  ['Angle grinder 125 mm', 'POWER', 'each', 71.3, 6, 'Y', '4006381334037'],
  ['Desk, oak, 160 × 80 cm', 'FURNITURE', 'each', 389, 14, 'N', '4006381334044'],
  ['Task chair', 'FURNITURE', 'each', 215, 33, 'N', '4006381334051'],
  ['人體工學椅', 'FURNITURE', 'each', 328, 9, 'N', '4006381334068'],
  ['Filing cabinet, 3 drawers', 'FURNITURE', 'each', 174.5, 12, 'N', '4006381334075'],
  ['Shelf unit 5 × 80 cm', 'FURNITURE', 'each', 96, 40, 'N', '4006381334082'],
  ['Copy paper A4, 80 g', 'PAPER', 'box of 5', 21.9, 620, 'N', '4006381334099'],
  ['Recycled paper A4, 100%', 'PAPER', 'box of 5', 23.4, 410, 'N', '4006381334105'],
  ['Gel pen, black', 'PAPER', 'box of 12', 14.2, 233, 'N', '4006381334112'],
  ['Notebook A5, squared', 'PAPER', 'pack of 10', 27, 180, 'N', '4006381334129'],
  ['Whiteboard marker set', 'PAPER', 'set', 6.8, 95, 'N', '4006381334136'],
  ['Shipping box, small', 'BOXES', 'bundle of 25', 16.5, 520, 'N', '4006381334143'],
  ['Shipping box, large', 'BOXES', 'bundle of 10', 19.9, 275, 'N', '4006381334150'],
  ['Wine box, 6 bottles', 'BOXES', 'bundle of 10', 24.6, 60, 'Y', '4006381334167'],
  ['Packing tape, clear', 'TAPE', 'pack of 6', 11.3, 890, 'N', '4006381334174'],
  ['Paper tape 50 mm', 'TAPE', 'pack of 6', 13.9, 410, 'N', '4006381334181'],
  ['"Fragile" labels', 'TAPE', 'roll of 500', 8.4, 150, 'N', '4006381334198'],
];

/** Files in server/data/files/products, for the first products. */
const photos = ['hammer.svg', 'plane.svg', 'chisels.svg', 'screwdriver.svg', 'rule.svg', 'square.svg', 'laser.svg', 'drill.svg'];

/**
 * The order counts: an order not yet shipped takes one of the first two through `pick(2)`. The
 * list also fills the STATUS parameters.
 */
const orderStates = ['new', 'confirmed', 'shipped', 'paid'];
const payments = ['invoice', 'card', 'prepaid'];
/**
 * `pick(3)` in the functions below is written for exactly three entries here and in `payments`. A
 * fourth would not be drawn until those calls change, though it would appear among the parameters.
 */
const warehouses = ['Malmö', 'Kiel', '台北'];

/**
 * Builds orders, lines and deliveries in one pass so that they agree: a total is the sum of its
 * line amounts, and the delivered quantities of a shipped or paid line add up to the quantity
 * ordered.
 */
function orders(): { orders: Value[][]; lines: Value[][]; deliveries: Value[][] } {
  // `pick(n)` serves as a whole number from 0 to n - 1. All draws in this function share it, so a
  // call that is added, removed or moved can change the values that later calls get.
  const pick = chance(20260105);
  const made = { orders: [] as Value[][], lines: [] as Value[][], deliveries: [] as Value[][] };
  for (let i = 0; i < 160; i++) {
    // Numbers run from 24001 to 24160. The sample work items name 24155, 24157 and 24158, and some
    // messages mention orders as well, so those have to remain in the range.
    const no = 24001 + i;
    // The factor leaves out a day now and then: i = 9 gives day 9, i = 10 gives day 11, and the
    // last, i = 159, gives day 174, which is 2026-06-28.
    const date = dayFrom('2026-01-05', Math.floor(i * 1.1));
    // The first 60 orders are paid, the next 50 shipped, and those from 24111 on are new or
    // confirmed. Only that last group uses up a draw here.
    const state = i < 60 ? 'paid' : i < 110 ? 'shipped' : orderStates[pick(2)];
    let total = 0;
    for (let line = 1, count = 1 + pick(4); line <= count; line++) {
      // An index from 0: it reads the product as it is and is stored plus 1 as the product's ID.
      // Two lines of an order may draw the same product; LINE_NO keeps them apart.
      const product = pick(products.length);
      const price = Number(products[product][3]);
      const quantity = 1 + pick(12);
      // Three of the four results mean no discount; on a 0, a second draw gives 5, 10 or 15
      // percent.
      const discount = pick(4) ? 0 : 5 * (1 + pick(3));
      // Three pieces at 24.75 with 5 percent off make 70.5375, stored as 70.54. Rounding before
      // adding keeps the order total equal to the sum of the stored amounts.
      const amount = cents((price * quantity * (100 - discount)) / 100);
      total += amount;
      made.lines.push([no, line, product + 1, quantity, price, discount, amount, pick(9) ? null : 'Gift wrapping']);
      // The line itself is already stored, so an order that is new or confirmed skips only the
      // delivery rows and their warehouse draw.
      if (state !== 'shipped' && state !== 'paid') continue;
      // More than 6 pieces go in two deliveries, with 4 left for the second: 10 becomes 6 and 4, 7
      // becomes 3 and 4. Up to 6 go at once.
      const first = quantity > 6 ? quantity - 4 : quantity;
      const store = warehouses[pick(3)];
      made.deliveries.push([no, line, 1, dayFrom(date, 3), first, store]);
      // The same warehouse sends the rest nine days after the order date, one day before the
      // required date set below. Without the test, undivided lines would get a second delivery of
      // 0.
      if (first < quantity) made.deliveries.push([no, line, 2, dayFrom(date, 9), quantity - first, store]);
    }
    const customer = customers[pick(customers.length)][0];
    // `i % 23` is 0 for the first order and each 23rd after it: 24001, 24024, 24047 and so on,
    // seven in all.
    const remark = i % 23 ? null : 'Deliver to the rear entrance; ask for "Sam" & sign';
    // Values follow the ORDERS columns. The employee is 2, 5, 6 or 7, positions in `employees`
    // counted from 1 that hold the head of sales and the account managers, so reordering the staff
    // breaks this. The required date is ten days on, as bare digits. An order is urgent only when
    // `pick(6)` gives 0, and the two nulls are ATTACHMENT and SIGNATURE.
    made.orders.push([
      no,
      customer,
      [2, 5, 6, 7][pick(4)],
      date,
      digits(dayFrom(date, 10)),
      state,
      pick(6) ? 'N' : 'Y',
      payments[pick(3)],
      cents(total),
      null,
      null,
      remark,
    ]);
  }
  return made;
}

/** One long table, to page, sort and total in. */
function movements(): Value[][] {
  // This `pick` is separate from the one in `orders`, so changed draws there leave the movements
  // as they are.
  const pick = chance(77);
  return Array.from({ length: 5000 }, (_, i) => {
    const product = pick(products.length);
    const price = Number(products[product][3]);
    const quantity = 1 + pick(60);
    // The return note wins where both tests hold: row 1 (i = 0) and row 3008 (i = 3007, which is
    // 97 × 31) get it, while row 32 (i = 31) gets 'Stock count'.
    const note = i % 97 ? (i % 31 ? null : 'Stock count') : 'Returned <damaged> & written off 100%';
    // Eleven movements share a day, so dates rise with the numbers, from 2025-01-02 to 2026-04-01
    // for i = 4999, day 454.
    const date = dayFrom('2025-01-02', Math.floor(i / 11));
    // Quantity and amount are positive either way; DIRECTION alone tells in from out, and 'out'
    // takes two of the three results of `pick(3)`. The product's name and price are stored in the
    // row beside its ID.
    return [
      i + 1,
      date,
      product + 1,
      products[product][0],
      warehouses[pick(3)],
      pick(3) ? 'out' : 'in',
      quantity,
      price,
      cents(price * quantity),
      note,
    ];
  });
}

/** Machines in the field: where they stand, what was done there, and who was content. */
// biome-ignore format: a row a line
const machines: Value[][] = [
  // days from today, from, to, customer, address, engineer, reason, work, machine, built, warranty, rating, photo, next in days, remark
  [-9, '08:30', '11:15', 'BAUER', 'Wagnerstr. 18', 5, 'repair', 'bearing;belt', 'DR-2041-7', '98/06/15', 'N', 8, 'drill.svg', 180, 'Noise from the spindle'],
  [-4, '13:00', '14:00', 'DAHLB', 'Kungsgatan 5', 9, 'check', 'oil;filter', 'PL-0077-2', '110/02/01', 'Y', 10, 'plane.svg', 365, null],
  [-1, '09:45', '12:30', 'CHENG', '忠孝東路四段 210 號', 6, 'install', 'training', 'LS-3310-1', '113/11/20', 'Y', 9, 'laser.svg', 90, '操作人員兩名已受訓'],
  [2, '10:00', '11:00', 'OAKHI', '7 Mill Lane', 9, 'check', null, 'DR-1987-4', '103/09/30', 'N', null, null, null, 'Ring an hour before'],
];
const visits: Value[][] = machines.map(([days, from, to, ...row], i) => {
  // Takes the last two cells off `row`, so that what is left, customer to photo, can be spread in
  // one go. The rest pattern made `row` a new array, so `machines` keeps its cells. Both cells
  // must stay last in each machine.
  const [next, remark] = row.splice(-2);
  // The next check counts from today, not from the day of the visit, and `next &&` lets a null
  // stay null. The row fills 16 of the 18 columns; SIGNATURE and POSITION stay empty.
  return [i + 1, `${dayFrom('today', Number(days))}T${from}:00`, from, to, ...row, next && digits(dayFrom('today', Number(next))), remark];
});

/**
 * The cast to tuples gives each name in the `map` below its own type; without it every cell would
 * have the union of all of them.
 */
const appointments: Value[][] = (
  [
    // days from today, days long, from, to, title, note, employee, customer, place
    [-6, 0, '09:30', '10:30', 'Visit Bauer Werkzeuge', 'Show the new drills', 5, 'BAUER', 'Ulm'],
    [-3, 0, '14:00', '15:00', 'Price talk', 'Paper prices rise in spring', 2, 'EASTW', 'Phone'],
    [-1, 0, '08:15', '09:00', 'Stock count, aisle 4', null, 9, null, 'Malmö'],
    [0, 0, '09:00', '09:45', 'Team breakfast', 'Croissants are ordered', 1, null, 'Kitchen'],
    [0, 0, '10:30', '12:00', 'Sample room with Dahlberg Bygg', 'Desks and chairs; bring the oak samples', 2, 'DAHLB', 'Showroom'],
    [0, 0, '15:00', '15:30', 'Call: late delivery', 'Order 24118', 10, 'OHARA', 'Phone'],
    [1, 0, '11:00', '12:00', '與誠泰確認訂單', '椅子顏色與交期', 6, 'CHENG', '台北市'],
    [2, 2, '08:00', '17:00', 'Trade fair', 'Hall 3, stand 118', 5, null, 'Lyon'],
    [3, 0, '13:00', '14:30', 'Forklift training', null, 9, null, 'Kiel'],
    [5, 0, '16:00', '17:00', 'Month-end review', 'Open items over 60 days', 4, null, 'Room 2'],
    [8, 0, '10:00', '11:00', 'Visit Kallio Design', null, 2, 'KALLI', 'Helsinki'],
    [13, 0, '09:00', '10:00', 'New catalogue: last corrections', null, 10, null, 'Room 1'],
  ] as [number, number, string, string, string, string | null, number, string | null, string][]
).map(([day, long, from, to, title, note, employee, customer, place], i) => {
  const date = dayFrom('today', day);
  // The end counts from the start day: the trade fair, with 2 and 2, runs from two to four days
  // from today, and a length of 0 ends on the day it starts. START_AT repeats the first day and
  // time as a datetime, so a change to one form has to reach the other.
  return [i + 1, title, note, digits(date), digits(dayFrom(date, long)), from, to, `${date}T${from}:00`, employee, customer, place];
});

/**
 * ID, parent, name, manager and headcount; only the root has no parent. A headcount takes in the
 * units below: 11 + 8 + 5 = 24 for SALES and 29 + 12 + 6 = 47 for LOG, while HQ has 86, 6 more
 * than its three units together. A change low down has to be carried up by hand.
 */
const units: Value[][] = [
  ['HQ', null, 'Harbour & Pine', 'Helena Strand', 86],
  ['SALES', 'HQ', 'Sales', 'Daniel Mok', 24],
  ['SALES-EU', 'SALES', 'Sales Europe', 'Marie Laurent', 11],
  ['SALES-AS', 'SALES', 'Sales Asia 亞洲業務', '黃 佳慧', 8],
  ['SALES-AM', 'SALES', 'Sales Americas', "Owen O'Neill", 5],
  ['LOG', 'HQ', 'Warehouse & transport', 'Anna Lindqvist', 47],
  ['LOG-MAL', 'LOG', 'Malmö', 'Jens Kristensen', 29],
  ['LOG-KIE', 'LOG', 'Kiel', 'Lukas Vogel', 12],
  ['LOG-TPE', 'LOG', '台北倉庫', null, 6],
  ['FIN', 'HQ', 'Finance', 'Tomasz Zielinski', 9],
  ['FIN-AR', 'FIN', 'Receivables', 'Emi Sato', 4],
];

/**
 * Becomes one [name, value] pair for each value, numbered from 1 in SYS_PARAS: STATUS takes 1 to
 * 4, PAYMENT 5 to 7, WAREHOUSE 8 to 10, ContactTitle 11 to 14, and the countries follow. They come
 * from index 8 of the customer rows, without duplicates and in the plain code order of `sort`. A
 * customer without a country would add the word 'null'.
 */
const parameters = Object.entries({
  STATUS: orderStates,
  PAYMENT: payments,
  WAREHOUSE: warehouses,
  ContactTitle: ['Owner', 'Purchasing', 'Sales', 'Office'],
  Country: [...new Set(customers.map((row) => String(row[8])))].sort(),
}).flatMap(([name, values]) => values.map((value) => [name, value]));

/** The address book: the staff, and colleagues of the sister firms. */
function contacts(): Value[][] {
  // Staff get 1000 plus their employee number as ID. Index 2 is the title, 9 the extension and 10
  // the e-mail, so a cell put before those in `employees` would shift what is read here.
  const staff = employees.map((e, i) => [
    1001 + i,
    `${e[0]} ${e[1]}`,
    `${e[0]} ${e[1]} (${e[2]})`,
    e[9],
    e[10],
    'Harbour & Pine',
    1,
    1,
    '2026-01-12T08:00:00',
  ]);
  // The twelve first names and ten last names are tied to the `% 12` and `% 10` below; a longer
  // list would leave names unused, and a shorter one would be read past its end.
  const first = ['Ida', 'Karl', 'Lena', 'Noah', 'Olga', 'Per', 'Rosa', 'Ian', '美玲', '志明', 'Tara', 'Ugo'];
  const last = ['Falk', 'Berger', 'Moreau', "D'Angelo", '張', 'Novak', 'Petit', 'Quist', 'Riis', 'Sand'];
  // Mail names for those that lower-casing alone does not suit; a name that is not listed is
  // simply lower-cased. A new name in another script or with an apostrophe needs an entry here.
  const inMail: Record<string, string> = { 美玲: 'meiling', 志明: 'zhiming', 張: 'chang', "D'Angelo": 'dangelo' };
  const firms = ['Harbour & Pine', 'Pine Logistics', '海松國際股份有限公司'];
  const teams = ['Purchasing', 'Warehouse', 'Service', 'Accounts', '業務部', 'Transport', 'Design'];
  const others = Array.from({ length: 120 }, (_, i) => {
    // First names repeat every 12 entries, and `Math.floor(i / 12)` moves each on by one last name
    // per round, so the 120 pairs all differ. For i = 13 that is first[1], 'Karl', and last[(3 +
    // 1) % 10], '張', with the mail name karl.chang.
    const names = [first[i % 12], last[((i % 12) * 3 + Math.floor(i / 12)) % 10]];
    // True for i = 39, 79 and 119, users 2040, 2080 and 2120. The ENABLED test below picks 24, 49,
    // 74 and 99, so no entry is both.
    const kind = i % 40 === 39 ? 2 : 1; // a shared mailbox now and then, and a few who have left
    return [
      2001 + i,
      names.join(' '),
      `${names.join(' ')} (${teams[i % 7]})`,
      String(200 + i),
      `${names.map((name) => inMail[name] ?? name.toLowerCase()).join('.')}@harbourpine.example`,
      firms[i % 3],
      kind,
      i % 25 === 24 ? 0 : 1,
      `${dayFrom('2026-01-12', i)}T08:00:00`,
    ];
  });
  // IDs from 2001 on cannot meet those of the staff, which start at 1001, for up to 1000
  // employees.
  return [...staff, ...others];
}

// biome-ignore format: a row a line
const announcements: Value[][] = [
  [1, 'Warehouse closed on Friday', 'The Malmö warehouse stays closed this Friday for the yearly stock count.\nOrders of Thursday after 14:00 leave on Monday.', 'ALL', dayFrom('today', -2)],
  [2, '新版型錄', '新版型錄已上線。\n請於本週內通知您的客戶。', 'ALL', dayFrom('today', -1)],
  [3, 'Prices of <paper & boxes>', 'Paper and boxes rise by 4% next month. "Old" prices hold for orders that are confirmed by then.', 'demo,anna', dayFrom('today', 0)],
  [4, 'Forklift training', 'Your training is on Thursday at 13:00 in Kiel.', 'anna', dayFrom('today', 0)],
];

/**
 * `time` must have six digits, so that the result has 14: 2026-03-04 with '081500' gives
 * 20260304081500, which sorts by time even as text.
 */
const moment = (days: number, time: string): string => `${digits(dayFrom('today', days))}${time}`;
const messages: Value[][] = [
  ['demo', 'Order 24158 waits for your approval', moment(0, '081500'), 'N', 'PVQ/PVQOrders.html'],
  ['demo', "O'Hara Boatyard asks for a call back <today>", moment(-1, '164210'), 'N', 'PVQ/PVQSingle1Customers.html'],
  ['anna', 'Delivery 24120 is late', moment(0, '073005'), 'N', 'PVQ/PVQSingle1Products.html'],
];

// biome-ignore format: a row a line
const leaves: Value[][] = [
  // employee, kind, from, to, reason
  [3, 'Holiday', dayFrom('today', 20), dayFrom('today', 27), 'Summer house'],
  [2, 'Holiday', dayFrom('today', 9), dayFrom('today', 11), null],
  [2, 'Training', dayFrom('today', -24), dayFrom('today', -23), 'Forklift'],
  [12, 'Holiday', dayFrom('today', 2), dayFrom('today', 6), 'Visiting my parents in 大阪'],
].map((row, i) => [i + 1, ...row]);

/**
 * Orders, movements, contacts and the flow and people tables are made anew by each call, while
 * visits, appointments, announcements, messages and leaves are worked out once, when the module
 * loads. In a process that runs past midnight, their 'today' remains the day of loading. Several
 * tables, customers and units among them, hand out the module's own arrays, so a caller that
 * changes rows changes them for the next call too.
 */
export function sampleTables(): Record<string, Table> {
  const sales = orders();
  // The keys name the tables, and a spread replaces an earlier table of the same name, so
  // `flowTables` and `peopleTables` must not repeat a name used here. `flowTables` needs `leaves`
  // with the numbers already in front, and its second argument turns an age into a date: 6 becomes
  // the day six days before today. Products after the eighth have no entry in `photos` and get
  // null.
  return {
    Region: { columns: 'RegionID integer, RegionDescription text', rows: regions },
    Customers: {
      columns: `CustomerID text, CompanyName text, ContactName text, ContactTitle text, Address text, City text, Region integer,
        PostalCode text, Country text, Phone text, Email text, CreditAmount number, BirthDate datetime, Active text, Position text,
        Remark text, Photo text, Barcode text, Signature text`,
      rows: customers,
    },
    Employees: {
      columns: `EmployeeID integer, FirstName text, LastName text, Title text, ReportsTo integer, BirthDate datetime, HireDate datetime,
        Region integer, City text, Phone text, Extension text, Email text, Photo text, Notes text`,
      rows: employees.map((row, i) => [i + 1, ...row]),
    },
    Categories: { columns: 'CategoryID text, ParentID text, CategoryName text', rows: categories },
    Products: {
      columns: `ProductID integer, ProductName text, CategoryID text, Unit text, UnitPrice number, UnitsInStock integer,
        Discontinued text, Barcode text, Photo text`,
      rows: products.map((row, i) => [i + 1, ...row, photos[i] ?? null]),
    },
    ORDERS: {
      columns: `ORDER_NO integer, CUSTOMER_ID text, EMPLOYEE_ID integer, ORDER_DATE datetime, REQUIRED_DATE text, STATUS text,
        URGENT text, PAYMENT text, TOTAL number, ATTACHMENT text, SIGNATURE text, REMARK text`,
      rows: sales.orders,
    },
    ORDER_LINES: {
      columns: `ORDER_NO integer, LINE_NO integer, PRODUCT_ID integer, QUANTITY number, PRICE number, DISCOUNT number,
        AMOUNT number, REMARK text`,
      rows: sales.lines,
    },
    DELIVERIES: {
      columns: 'ORDER_NO integer, LINE_NO integer, DELIVERY_NO integer, DELIVERY_DATE datetime, QUANTITY number, WAREHOUSE text',
      rows: sales.deliveries,
    },
    MOVEMENTS: {
      columns: `MOVE_NO integer, MOVE_DATE datetime, PRODUCT_ID integer, PRODUCT_NAME text, WAREHOUSE text, DIRECTION text,
        QUANTITY number, PRICE number, AMOUNT number, NOTE text`,
      rows: movements(),
    },
    APPOINTMENTS: {
      columns: `APPOINTMENT_NO integer, TITLE text, NOTE text, MEET_DATE text, MEET_DATE_TO text, TIME_FROM text, TIME_TO text,
        START_AT datetime, EMPLOYEE_ID integer, CUSTOMER_ID text, PLACE text`,
      rows: appointments,
    },
    VISITS: {
      columns: `VISIT_NO integer, PLANNED_AT datetime, TIME_FROM text, TIME_TO text, CUSTOMER_ID text, ADDRESS text, ENGINEER integer,
        REASON text, WORK text, MACHINE text, BUILT text, WARRANTY text, RATING integer, PHOTO text, NEXT_CHECK text, REMARK text,
        SIGNATURE text, POSITION text`,
      rows: visits,
    },
    UNITS: { columns: 'UNIT_ID text, PARENT_ID text, UNIT_NAME text, MANAGER text, HEADCOUNT integer', rows: units },
    SYS_PARAS: { columns: 'PARA_NO integer, COLUMNNAME text, VALUE text', rows: parameters.map((row, i) => [i + 1, ...row]) },
    CONTACTS: {
      columns: `USER_ID integer, FULL_NAME text, DISPLAYNAME text, TELEPHONENUMBER text, EMAIL text, COMPANY_NAME text,
        ACCOUNT_TYPE integer, ENABLED integer, UPDATED_DATE datetime`,
      rows: contacts(),
    },
    ANNOUNCEMENTS: {
      columns: 'ANNOUNCEMENT_ID integer, TITLE text, CONTENT text, SENDING_TARGET text, SEND_DATE datetime',
      rows: announcements,
    },
    ANNOUNCEMENT_LOG: { columns: 'ANNOUNCEMENT_ID integer, SENDING_TARGET_ID text', rows: [] },
    MESSAGES: { columns: 'USERID text, MESSAGE text, SENDTIME text, STATUS text, PARAS text', rows: messages },
    FAVOURITES: { columns: 'USERID text, GROUPNAME text, MENUID text, CAPTION text', rows: [] },
    DEVICES: { columns: 'USERID text, DEVICEID text, REGID text, TOKENID text', rows: [] },
    LEAVES: {
      columns: 'LEAVE_NO integer, EMPLOYEE_ID integer, KIND text, FROM_DATE datetime, TO_DATE datetime, REASON text, ENTERED_BY text',
      rows: leaves.map((row) => [...row, null]),
    },
    ...flowTables(leaves, (days) => dayFrom('today', -days)),
    PAGES: { columns: 'ID text, SOLUTION text, KIND text, NAME text, CONTENT text, CHANGED text', rows: [] },
    ...peopleTables(),
  };
}
