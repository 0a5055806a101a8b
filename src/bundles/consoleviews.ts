// The console's editor for views and stored procedures.
import '../console/views/spview';
