// Dates, months and times on pages of the alternate style.
import '../variants/alternate/dates';
