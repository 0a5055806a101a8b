// Moves rows between grids.
import '../core/datagrid/clientmove';
