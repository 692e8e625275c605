Thanks for the report
