// Calendars of appointments.
import '../core/schedule';
