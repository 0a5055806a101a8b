// Stands between the edition and the workflow client. It has nothing of its own: what that client needs and the edition lacks comes here.
export {};
