// Loaded last on framed pages: what an ended session leads to.
import '../workflow/expired';
