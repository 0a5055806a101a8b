// The console's editors for tables: their rows, the definitions of their columns, and the columns themselves.
import '../console/tables/table';
import '../console/tables/schema';
import '../console/tables/systable';
